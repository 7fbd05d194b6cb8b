import type { Route } from 'playwright'

/** Returns a route handler that changes the data in the server's replies. */
export const changeData =
  <Data>(change: (data: Data) => unknown) =>
  async (route: Route) => {
    const response = await route.fetch()
    const reply = (await response.json()) as { data: Data }
    await route.fulfill({ response, json: { ...reply, data: change(reply.data) } })
  }

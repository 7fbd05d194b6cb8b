import type { Page } from 'playwright'

/** Chooses a customer in the open picker. */
export async function chooseCustomer(page: Page, name: string) {
  await page.getByRole('searchbox').last().fill(name)
  await page.getByRole('searchbox').last().press('Enter')
  await page.getByRole('button', { name, exact: true }).click()
}

export const safe = text => String(text).replace(/[&<>"]/g, sign => `&#${sign.charCodeAt()};`)

/** Waits for a tap on the button, then shows `head` and a list that loads ten more cards near its end. */
export function showList(path, body, card, head = '') {
  // The rows by id, for taps on their cards.
  const rows = new Map()
  list.onclick = event => {
    const row = rows.get(event.target.closest('article')?.dataset.id)
    if (row) location.hash = row.id
  }

  let page = 0
  let loading = false
  async function loadMore() {
    if (loading) return
    loading = true
    const reply = await fetch(`/api/${path}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', 'XX-Token': JSON.parse(localStorage.user_token) },
      body: JSON.stringify(body(++page)),
    })
    const { data } = await reply.json()
    for (const row of data.list) rows.set(String(row.id), row)
    list.insertAdjacentHTML('beforeend', data.list.map(card).join(''))
    loading = false
  }
  document.getElementById('open').onclick = () => {
    list.insertAdjacentHTML('beforebegin', head)
    loadMore()
  }
  list.onscroll = () => list.scrollHeight - list.scrollTop - list.clientHeight < 1200 && loadMore()
}

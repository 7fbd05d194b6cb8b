/** Where the server keeps its files. Whoever serves the demo puts its own address in the place of this one. */
export const FILES = 'http://files.demo/'

const svg = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200" width="400" height="400">${content}</svg>`

const grounds = ['#8fa8ff', '#7fc8a9', '#f2b880', '#e79a9a', '#9ab8d6', '#b7a3e0']
const skins = ['#f6d3b8', '#eec19c', '#dba77f']

/** A head with a safety helmet. */
const portrait = (number: number) =>
  svg(`<rect width="200" height="200" fill="${grounds[number % 6]}"/>
<path d="M30 200a70 62 0 0 1 140 0z" fill="#3b4a6b"/>
<circle cx="100" cy="98" r="42" fill="${skins[number % 3]}"/>
<path d="M52 88a48 48 0 0 1 96 0z" fill="${number % 2 ? '#ffc93c' : '#fff'}"/>
<rect x="46" y="84" width="108" height="9" rx="4" fill="${number % 2 ? '#eab022' : '#dfe4ee'}"/>`)

/** A machine on a wall. */
const photo = (number: number) =>
  svg(`<rect width="200" height="200" fill="#dfe4ea"/><rect y="150" width="200" height="50" fill="#b6bec9"/>
<rect x="34" y="44" width="132" height="106" rx="8" fill="#f7f9fb" stroke="#8d99a8" stroke-width="3"/>
<circle cx="86" cy="97" r="36" fill="${grounds[number % 6]}" stroke="#8d99a8" stroke-width="3"/>
<path d="M86 61v72M50 97h72" stroke="#fff" stroke-width="6"/>
<path d="M136 66h18M136 80h18M136 94h18" stroke="#8d99a8" stroke-width="5"/>`)

const kinds: Record<string, (number: number) => string> = { avatar: portrait, photo }

/** The picture at an address below `FILES`, such as avatar/3.svg. */
export function picture(path: string): string | undefined {
  const [, kind, number] = /^(\w+)\/(\d+)\.svg$/.exec(path) ?? []
  return kinds[kind]?.(Number(number))
}

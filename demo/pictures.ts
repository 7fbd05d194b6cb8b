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

/** A name written in haste. */
const sign = (number: number) =>
  svg(`<rect width="200" height="200" fill="#fff"/>
<path d="M${30 + (number % 4) * 5} 118c18-62 30-62 26-4s22 30 30-10 14-34 16 6 20 18 28-12 18-16 18 4-8 26 30 ${number % 9}"
fill="none" stroke="#222" stroke-width="4" stroke-linecap="round"/>`)

const kinds: Record<string, (number: number) => string> = { avatar: portrait, photo, sign }

/** The picture at an address below `FILES`, such as avatar/3.svg. */
export function picture(path: string): string | undefined {
  const [, kind, number] = /^(\w+)\/(\d+)\.svg$/.exec(path) ?? []
  return kinds[kind]?.(Number(number))
}

/** The smallest document with a line of text, for exports. Its letters are those that every viewer has. */
export function pdf(text: string): string {
  const line = `BT /F 24 Tf 60 760 Td (${text}) Tj ET`
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>',
    `<</Length ${line.length}>>stream\n${line}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ]
  const places: number[] = []
  let file = '%PDF-1.4\n'
  objects.forEach((object, index) => {
    places.push(file.length)
    file += `${index + 1} 0 obj${object}endobj\n`
  })
  const table = places.map(place => `${String(place).padStart(10, '0')} 00000 n \n`).join('')
  const trailer = `trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF`
  return `${file}xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${table}${trailer}`
}

/*
 * Draws the demo's images as SVG text and builds one-line PDF files in memory. `picture` splits an
 * address into a kind and a number, finds the drawing function for that kind in `kinds` and calls
 * it with the number. Drawings depend on nothing but that number, so an address gives the same
 * image each time. `pdf` stands apart from this and assembles its document from a list of numbered
 * objects.
 */
import { renderSVG } from 'uqr'

/** A placeholder for the address of the server's files. `plugin.ts` replaces it with the real one. */
export const FILES = 'http://files.demo/'

const svg = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200" width="400" height="400">${content}</svg>`

/**
 * Drawings index this list with `number % 6`, so it must keep six entries: 8 gives index 2. With
 * fewer, some fills would become "undefined".
 */
const backgrounds = ['#8fa8ff', '#7fc8a9', '#f2b880', '#e79a9a', '#9ab8d6', '#b7a3e0']
/**
 * Indexed with `number % 3`. Since a portrait otherwise depends on the remainders by 6 and 2,
 * portraits repeat after six numbers: 1 and 7 look alike.
 */
const skins = ['#f6d3b8', '#eec19c', '#dba77f']

/** A head with a safety helmet. */
const portrait = (number: number) =>
  svg(`<rect width="200" height="200" fill="${backgrounds[number % 6]}"/>
<path d="M30 200a70 62 0 0 1 140 0z" fill="#3b4a6b"/>
<circle cx="100" cy="98" r="42" fill="${skins[number % 3]}"/>
<path d="M52 88a48 48 0 0 1 96 0z" fill="${number % 2 ? '#ffc93c' : '#fff'}"/>
<rect x="46" y="84" width="108" height="9" rx="4" fill="${number % 2 ? '#eab022' : '#dfe4ee'}"/>`)

/** A machine on a wall. */
const photo = (number: number) =>
  svg(`<rect width="200" height="200" fill="#dfe4ea"/><rect y="150" width="200" height="50" fill="#b6bec9"/>
<rect x="34" y="44" width="132" height="106" rx="8" fill="#f7f9fb" stroke="#8d99a8" stroke-width="3"/>
<circle cx="86" cy="97" r="36" fill="${backgrounds[number % 6]}" stroke="#8d99a8" stroke-width="3"/>
<path d="M86 61v72M50 97h72" stroke="#fff" stroke-width="6"/>
<path d="M136 66h18M136 80h18M136 94h18" stroke="#8d99a8" stroke-width="5"/>`)

/** A scribbled signature. */
const sign = (number: number) =>
  svg(`<rect width="200" height="200" fill="#fff"/>
<path d="M${30 + (number % 4) * 5} 118c18-62 30-62 26-4s22 30 30-10 14-34 16 6 20 18 28-12 18-16 18 4-8 26 30 ${number % 9}"
fill="none" stroke="#222" stroke-width="4" stroke-linecap="round"/>`)

/**
 * Has to come first in a drawing, because later SVG elements cover earlier ones.
 */
const room = '<rect width="200" height="200" fill="#dfe4ea"/><rect y="156" width="200" height="44" fill="#b6bec9"/>'
/**
 * Attributes only, to be placed inside a tag.
 */
const metal = 'fill="#f7f9fb" stroke="#8d99a8" stroke-width="3"'

/** A chiller: two vessels below, the compressor and the panel on top. */
const cooler = (number: number) =>
  svg(`${room}<rect x="20" y="104" width="160" height="26" rx="13" ${metal}/>
<rect x="20" y="132" width="160" height="26" rx="13" ${metal}/>
<rect x="36" y="62" width="70" height="42" rx="20" fill="${backgrounds[number % 6]}" stroke="#8d99a8" stroke-width="3"/>
<rect x="122" y="48" width="44" height="56" rx="4" ${metal}/><path d="M130 60h28v16h-28z" fill="#3b4a6b"/>
<path d="M106 82h16M58 104v-8M88 104v-8" stroke="#8d99a8" stroke-width="6"/>`)

/** The doors of a lift, with the number of the floor. */
const lift = (number: number) =>
  svg(`${room}<rect x="50" y="26" width="100" height="132" fill="#8d99a8"/>
<path d="M58 50h41v108H58zM101 50h41v108h-41z" fill="#eef1f5"/><rect x="82" y="31" width="36" height="14" fill="#1a1d26"/>
<text x="100" y="42" font-size="12" text-anchor="middle" fill="#ff9f43">${(number % 17) + 1}</text>
<circle cx="166" cy="100" r="6" fill="${backgrounds[number % 6]}"/><circle cx="166" cy="118" r="6" fill="#fff"/>`)

/** A boiler with its burner, gauge and chimney. */
const boiler = (number: number) =>
  svg(`${room}<path d="M128 20h18v50h-18z" fill="#8d99a8"/>
<rect x="44" y="60" width="126" height="92" rx="30" fill="${backgrounds[number % 6]}" stroke="#8d99a8" stroke-width="3"/>
<rect x="20" y="92" width="34" height="34" rx="4" ${metal}/><circle cx="108" cy="92" r="15" fill="#fff"/>
<path d="m108 92 8-9" stroke="#fa5151" stroke-width="3"/><path d="M64 152v10M150 152v10" stroke="#8d99a8" stroke-width="8"/>`)

/** A house at night with one lit window. */
const night = () =>
  svg(`<rect width="200" height="200" fill="#3b4a6b"/><path d="M146 28a24 24 0 1 0 26 34 20 20 0 0 1-26-34z" fill="#ffc93c"/>
<rect x="38" y="66" width="92" height="134" fill="#8d99a8"/><rect x="130" y="112" width="44" height="88" fill="#b6bec9"/>
<path d="M54 84h22v22H54zM92 84h22v22H92zM54 122h22v22H54zM92 160h22v22H92z" fill="#5d6b85"/>
<path d="M92 122h22v22H92z" fill="#ffc93c"/>`)

const news = [
  ['知识库', '常见故障，现场就能查', '#3b4a6b'],
  ['服务电话', '24 小时有人接听', '#2f6b57'],
]
/** A banner above the order types. */
const banner = (number: number) => {
  // The remainder uses the list's length, so a new entry joins the rotation without a change here:
  // with two entries, 0 and 2 show the first.
  const [title, text, ground] = news[number % news.length]
  // Has its own `svg` element because the shared frame is square.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 500 200" width="1000" height="400">
<rect width="500" height="200" fill="${ground}"/><circle cx="430" cy="60" r="120" fill="#fff" opacity=".08"/>
<circle cx="470" cy="170" r="80" fill="#fff" opacity=".08"/><g fill="#fff" font-family="sans-serif">
<text x="36" y="98" font-size="40" font-weight="600">${title}</text><text x="36" y="140" font-size="22">${text}</text></g></svg>`
}

/** The QR code on a label. */
const label = (name: string) => (number: number) =>
  renderSVG(`https://demo.vantrelo.cn/customer/index/index/${btoa(`${name}=${number}`)}`, { border: 2 })

/**
 * The keys are the first part of an address and may hold only word characters, or the pattern in
 * `picture` won't match them. `label(...)` returns a drawing function, so code/12.svg encodes
 * `equip_id=12`.
 */
const kinds: Record<string, (number: number) => string> = {
  avatar: portrait,
  photo,
  sign,
  cooler,
  lift,
  boiler,
  night,
  banner,
  code: label('equip_id'),
  part: label('part_id'),
  customer: label('customer_id'),
  department: label('depart_id'),
}

/** The picture at an address below `FILES`, such as avatar/3.svg. */
export function picture(path: string): string | undefined {
  // The whole address must match: avatar/3.svg gives "avatar" and "3". Without a match, both stay
  // undefined.
  const [, kind, number] = /^(\w+)\/(\d+)\.svg$/.exec(path) ?? []
  // An address that didn't match gives undefined here, and the server then tries its other
  // answers.
  return kinds[kind]?.(Number(number))
}

/** Creates a minimal PDF with one line of text, for exports. Characters other than ASCII are dropped. */
export function pdf(text: string): string {
  // With only ASCII left, one character is one byte. The stream length and the offsets below rely
  // on this, as they count characters where PDF expects bytes.
  const line = `BT /F 24 Tf 60 760 Td (${text.replace(/[^ -~]/g, '')}) Tj ET`
  // An object's number is its position plus one, and references such as `4 0 R` depend on it.
  // Inserting an object before the end means renumbering them.
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>',
    `<</Length ${line.length}>>stream\n${line}\nendstream`,
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ]
  const offsets: number[] = []
  let file = '%PDF-1.4\n'
  objects.forEach((object, index) => {
    // Must run before the object is appended, while the length is still the object's start. The
    // first offset is 9, the length of the header line.
    offsets.push(file.length)
    file += `${index + 1} 0 obj${object}endobj\n`
  })
  // PDF requires entries of exactly 20 bytes, so the padding and the space before the line break
  // matter. Offset 9 becomes 0000000009.
  const table = offsets.map(offset => `${String(offset).padStart(10, '0')} 00000 n \n`).join('')
  // `file` doesn't contain the table yet, so its length is where `xref` will start. The size also
  // counts entry 0, which makes 6 for five objects.
  const trailer = `trailer<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF`
  return `${file}xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${table}${trailer}`
}

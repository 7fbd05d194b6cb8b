/** Returns the code on a label: on the company's own labels the end of an address, on others the whole text. */
export const codeOnLabel = (text: string) => text.replace(/.*customer\/index\/index\//, '')

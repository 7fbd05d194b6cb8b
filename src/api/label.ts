/** The company's labels hold an address that ends in the code: the rest of it, or the text of any other label. */
export const codeOnLabel = (text: string) => text.replace(/.*customer\/index\/index\//, '')

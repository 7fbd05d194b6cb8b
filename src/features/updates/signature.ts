const algorithm = { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256' }

const fromBase64 = (text: string) => Uint8Array.from(atob(text), letter => letter.charCodeAt(0))

/**
 * Whether the publisher has signed a package. The build sets the public key in `VITE_UPDATE_KEY`: the PEM file's text
 * without its first and last line. The publisher signs with `openssl dgst -sha256 -sign private.pem package | base64
 * -w0`.
 */
export async function isSignatureValid(file: Blob, signature = ''): Promise<boolean> {
  try {
    const spki = fromBase64(import.meta.env.VITE_UPDATE_KEY ?? '')
    const key = await crypto.subtle.importKey('spki', spki, algorithm, false, ['verify'])
    return await crypto.subtle.verify(algorithm, key, fromBase64(signature), await file.arrayBuffer())
  } catch (error) {
    console.warn('package not verified', error)
    return false
  }
}

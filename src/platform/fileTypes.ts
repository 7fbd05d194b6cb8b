/** The types of photos, videos and common documents by file extension. */
export const typesByExtension: Record<string, string | undefined> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  heic: 'image/heic',
  mp4: 'video/mp4',
  mov: 'video/quicktime',
  webm: 'video/webm',
  pdf: 'application/pdf',
  doc: 'application/msword',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  xls: 'application/vnd.ms-excel',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  ppt: 'application/vnd.ms-powerpoint',
  pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  txt: 'text/plain',
  csv: 'text/csv',
}

/**
 * Whether the phone would install such a file instead of showing it: an app, a certificate, a key or a network. The
 * app's own updates go another way, which checks their signature.
 */
export const isInstallable = (name: string, type: string) =>
  /\.(apk|crt|cer|der|pem|p12|pfx|mobileconfig)$/i.test(name) ||
  /package-archive|x509|pkix|pkcs|pem-file|wifi-config|aspen-config/i.test(type)

/** The first bytes of photos and videos by type, each byte as a character. */
const signatures: [RegExp, string][] = [
  [/^\xFF\xD8\xFF/, 'image/jpeg'],
  [/^\x89PNG/, 'image/png'],
  [/^GIF8/, 'image/gif'],
  [/^RIFF.{4}WEBP/s, 'image/webp'],
  [/^.{4}ftyp(heic|heix|mif1)/s, 'image/heic'],
  [/^.{4}ftypqt/s, 'video/quicktime'],
  [/^.{4}ftyp/s, 'video/mp4'],
  [/^\x1A\x45\xDF\xA3/, 'video/webm'],
]

/** Finds the type of a photo or video by its first bytes. */
export async function detectType(file: Blob): Promise<string | undefined> {
  const start = String.fromCharCode(...new Uint8Array(await file.slice(0, 12).arrayBuffer()))
  return signatures.find(([signature]) => signature.test(start))?.[1]
}

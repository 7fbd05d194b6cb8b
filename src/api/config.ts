const server: string = import.meta.env.VITE_BASE_URL || globalThis.location?.origin || 'http://localhost'

/** The base address of the company's API server, ending in "/"; by default the server that the app was loaded from. */
export const BASE_URL = server.replace(/\/*$/, '/')

/** The upload address of the cloud storage. Uploads need a token from the API server. */
export const uploadQiniuUrl: string = import.meta.env.VITE_UPLOAD_URL || 'https://upload.example.com'

/** Endpoints that take files as multipart forms. Uploads call them directly. */
export const UPLOADFILES = 'api/merchant_user/upload/upload_file'
export const UPLOADIMG = 'api/merchant_user/upload/one'
export const UPLOADAVATAR = 'api/merchant_user/upload/avatar'

/** The address of a MapLibre style with tiles in GCJ02. Without one, maps have a plain background. */
export const MAP_STYLE: string | undefined = import.meta.env.VITE_MAP_STYLE

/** The default centre of maps: longitude and latitude in GCJ02. */
export const MAP_CENTRE: string = import.meta.env.VITE_MAP_CENTRE || '113.2644,23.1291'

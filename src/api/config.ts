const server: string = import.meta.env.VITE_BASE_URL || globalThis.location?.origin || 'http://localhost'

/** Base address of the company's API server, ending in "/". Without a setting the app asks where it was loaded from. */
export const BASE_URL = server.replace(/\/*$/, '/')

/** Where the cloud storage takes files, with a token that the API server issues. */
export const uploadQiniuUrl: string = import.meta.env.VITE_UPLOAD_URL || 'https://upload.example.com'

/** Endpoints that take files as multipart forms: not called like those in `api/endpoints/`, but by an upload. */
export const UPLOADFILES = 'api/merchant_user/upload/upload_file'
export const UPLOADIMG = 'api/merchant_user/upload/one'
export const UPLOADAVATAR = 'api/merchant_user/upload/avatar'

/** Address of a MapLibre style whose tiles speak GCJ02. Without one, places stand on a plain ground. */
export const MAP_STYLE: string | undefined = import.meta.env.VITE_MAP_STYLE

/** Where maps open when nothing says better: longitude and latitude in GCJ02. */
export const MAP_CENTRE: string = import.meta.env.VITE_MAP_CENTRE || '113.2644,23.1291'

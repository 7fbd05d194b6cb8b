/** Addresses bring ids as texts, the server as numbers. */
export type Id = number | string

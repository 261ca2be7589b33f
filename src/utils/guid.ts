import { bytesToHex, randomBytes } from '@noble/hashes/utils.js'

/** A random id, for records that the app names and not a server. */
export const guid = () => bytesToHex(randomBytes(16)).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')

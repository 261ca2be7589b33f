import { bytesToHex, randomBytes } from '@noble/hashes/utils.js'

/** Returns a random id, for records whose id is created by the app and not by the server. */
export const guid = () => bytesToHex(randomBytes(16)).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')

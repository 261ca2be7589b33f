// Files that the phone shell keeps for the operator. Only the shell loads this, once there is one.
import { Capacitor, CapacitorHttp } from '@capacitor/core'
import { FileViewer } from '@capacitor/file-viewer'
import { Directory, Filesystem } from '@capacitor/filesystem'
import type { SavedFile } from './host'

/** The phone's documents, by the name that its own app for files has for them. */
const FOLDER = Capacitor.getPlatform() === 'ios' ? 'Brellin运维' : 'Documents'

export async function saveFile(url: string, name: string): Promise<SavedFile> {
  const { status, data } = await CapacitorHttp.request({
    url,
    method: 'GET',
    responseType: 'blob',
    connectTimeout: 15_000,
    readTimeout: 60_000,
  })
  if (status !== 200) throw new Error(`The file answered ${status}`)
  const { uri } = await Filesystem.writeFile({ path: name, data, directory: Directory.Documents })
  const path = decodeURI(uri).replace(/^file:\/\//, '')
  return { place: `${FOLDER}/${name}`, open: () => FileViewer.openDocumentFromLocalPath({ path }) }
}

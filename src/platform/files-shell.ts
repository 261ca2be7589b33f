// Files that the phone shell keeps for the operator. Only the shell loads this, once there is one.
import { Capacitor } from '@capacitor/core'
import { FileTransfer } from '@capacitor/file-transfer'
import { FileViewer } from '@capacitor/file-viewer'
import { Directory, Filesystem } from '@capacitor/filesystem'
import type { Host } from './host'

/** The phone's documents, by the name that its own app for files has for them. */
const FOLDER = Capacitor.getPlatform() === 'ios' ? 'Brellin运维' : 'Documents'

export const saveFile: Host['saveFile'] = async (url, name, progress) => {
  const { uri } = await Filesystem.getUri({ path: name, directory: Directory.Documents })
  const listener = await FileTransfer.addListener(
    'progress',
    ({ lengthComputable, bytes, contentLength }) => {
      if (lengthComputable) progress?.(bytes / contentLength)
    },
  )
  try {
    // It fails by itself where the server answers with an error.
    await FileTransfer.downloadFile({
      url,
      path: uri,
      progress: !!progress,
      connectTimeout: 15_000,
      readTimeout: 60_000,
    })
  } finally {
    await listener.remove()
  }
  const path = decodeURI(uri).replace(/^file:\/\//, '')
  return { place: `${FOLDER}/${name}`, open: () => FileViewer.openDocumentFromLocalPath({ path }) }
}

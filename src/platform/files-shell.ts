// Saves files on the phone. Loaded by the phone shell when the first file is saved.
import { Capacitor } from '@capacitor/core'
import { FileTransfer } from '@capacitor/file-transfer'
import { FileViewer } from '@capacitor/file-viewer'
import { Directory, Filesystem } from '@capacitor/filesystem'
import type { Host } from './host-types'

/** The folder for documents, as the phone's file manager calls it. */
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
    // Rejects if the server responds with an error.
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

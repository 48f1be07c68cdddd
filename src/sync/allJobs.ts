/** All that a run can fetch and send. The imports without a name bring jobs that the queue knows by their keys. */
import './companyLogos'
import './downloads/contractForms'
import './downloads/fileDownloads'
import './uploads'
import './versionCheck'

export { deriveColumns } from './downloads/derivedColumns'
export { downloads } from './downloads/downloads'
export { runDownload } from './downloads/runDownload'

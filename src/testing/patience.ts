import { vi } from 'vitest'

/** What never comes fails after this time; on a busy machine everything else may take long. */
const PATIENCE = 60_000

const { waitFor } = vi
vi.waitFor = (check, options = PATIENCE) => waitFor(check, options)

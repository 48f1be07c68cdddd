import { vi } from 'vitest'

/** What is made here has the keys -1, -2 and so on, which are drawn otherwise. */
vi.spyOn(Math, 'random').mockReturnValue(0)

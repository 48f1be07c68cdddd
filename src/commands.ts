/** The commands of every room, found in the files named `…Data.ts`. They load with the first that is asked for. */
import.meta.glob('./{database,sync,features}/**/*Data.ts', { eager: true })

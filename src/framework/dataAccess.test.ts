/*
 * Exercises the local database through its public calls, against an engine in memory. The table is
 * created anew before each test, so ids and counts can be stated exactly. Scripts are checked for
 * being all or nothing, and for leaving the database usable after a failure.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { database, DBScript } from './dataAccess'
import { useMemoryDatabase } from '../testing/memoryDatabase'
import { list, sql } from './sql'

beforeEach(async () => {
  await useMemoryDatabase()
  await database.setData('CREATE TABLE shop (id INTEGER PRIMARY KEY AUTOINCREMENT, name VARCHAR(20), sales DEC(6,2))')
})

describe('the local database', () => {
  it('keeps texts, whole numbers and nothing as they were given', async () => {
    // The column has text affinity, so numbers come back as text. A whole number bound as a
    // floating-point value would return as '1000.0'. SQLite doesn't enforce the 20 of VARCHAR(20),
    // so the longer texts must come back uncut.
    const values = ['Käse "O\'Hara" 🧀', '', 'Tea\0'.repeat(30), 'é'.repeat(60), 1000, 4_000_000_000, -1.5, null]
    await new DBScript().addRows('INSERT INTO shop (name) VALUES (?)', values.map((value) => [value])).executeSetDataScript()
    const { data } = await database.getData('SELECT name FROM shop ORDER BY id')
    expect(data).toEqual([...values.slice(0, 4).map((text) => [text]), ['1000'], ['4000000000'], ['-1.5'], [null]])
  })
  it('reports the new id of an insert, and of nothing else', async () => {
    expect(await database.setData(sql`INSERT INTO shop (name) VALUES (${'Adler'})`)).toMatchObject({ insertedID: 1, rowsAffected: 1, data: null })
    expect(await database.setData(sql`UPDATE shop SET name = ${'Bär'} WHERE id = ${1}`)).toMatchObject({ insertedID: null, rowsAffected: 1 })
    // SQLite still remembers the last inserted id, 1, at this point; it must not show up for a
    // delete.
    expect(await database.setData(sql`DELETE FROM shop WHERE id IN (${list([7, 8])})`)).toMatchObject({ insertedID: null, rowsAffected: 0 })
  })
  it('gives one value per column, also where two share a name, and no fields without rows', async () => {
    // Rows are arrays because an object keyed by column name would lose one of the two values.
    expect(await database.getData('SELECT 1 AS a, 2 AS a')).toMatchObject({ data: [[1, 2]], fieldNames: ['a', 'a'], numResultFields: 2, numRowsFetched: 1 })
    expect(await database.getData('SELECT * FROM shop')).toMatchObject({ data: [], fieldNames: [], numResultFields: 0 })
  })
  it('undoes a whole script when one statement fails, and goes on with the next', async () => {
    const script = new DBScript().addStatement("INSERT INTO shop (name) VALUES ('Adler')").addStatement('INSERT INTO nowhere VALUES (1)')
    // Both are started without waiting in between, so the count has to queue behind the script.
    // Its 0 shows that the first insert was undone as well.
    const [failed, counted] = await Promise.allSettled([script.executeSetDataScript(), database.getData('SELECT count(*) FROM shop')])
    expect(failed).toMatchObject({ status: 'rejected', reason: { message: expect.stringContaining('no such table') } })
    expect(counted).toMatchObject({ value: { data: [[0]] } })
  })
  it('reports a script that cannot be committed, keeps nothing of it, and goes on', async () => {
    await database.setData('PRAGMA foreign_keys = ON')
    // A deferred key is checked at the commit, so the insert of the missing shop 7 succeeds and
    // only the commit fails. SQLite then keeps the transaction open until it is rolled back, which
    // the next script depends on.
    await database.setData('CREATE TABLE visit (shopId INTEGER REFERENCES shop DEFERRABLE INITIALLY DEFERRED)')
    await expect(new DBScript().addStatement('INSERT INTO visit VALUES (7)').executeSetDataScript()).rejects.toThrow('FOREIGN KEY')
    await new DBScript().addStatement("INSERT INTO shop (name) VALUES ('Adler')").executeSetDataScript()
    expect((await database.getData('SELECT (SELECT count(*) FROM visit), (SELECT count(*) FROM shop)')).rows).toEqual([[0, 1]])
  })
  it('opens ahead only once, and again for the first statement when that failed', async () => {
    const engine = await useMemoryDatabase()
    let [openings, isBroken] = [0, true]
    database.reopen(async () => {
      openings++
      if (isBroken) throw new Error('still held')
      return async (job) => engine.run(job)
    })
    database.openAhead()
    // Lets the failed opening settle before the next attempt.
    await new Promise((resolve) => setTimeout(resolve))
    isBroken = false
    database.openAhead()
    // The statement is awaited before the counter is read, so 2 means one failed and one
    // successful opening.
    expect([(await database.getData('SELECT 1')).rows, openings]).toEqual([[[1]], 2])
  })
  it('refuses a statement whose values are missing', async () => {
    // SQLite treats an unbound placeholder as NULL, which would quietly match no row.
    await expect(database.getData('SELECT * FROM shop WHERE id = ?', [])).rejects.toThrow('takes 1 values, not 0')
  })
})

// Opens the databases in the given folders, then changes all rules in one go, again and again, until it is killed.
import { createDevice } from '../../../host/device.ts'
import { Database } from '../database.ts'
import { sql } from '../sql.ts'

const databases = process.argv.slice(2).map((dataFolder) => {
  const cleanUp = new AsyncDisposableStack()
  return new Database(createDevice({ dataFolder, cleanUp, exit: () => {} }).database)
})

process.send?.('opening')
const ids = await Promise.all(databases.map((database) => database.rows(sql`SELECT id FROM rules`)))
process.send?.('open')
for (const [index, database] of databases.entries()) {
  void (async () => {
    for (let round = 1; ; round++) {
      await database.run({
        text: 'UPDATE rules SET content = ? WHERE id = ?',
        parameters: (ids[index] ?? []).map(({ id = null }) => [String(round), id]),
      })
    }
  })()
}

/*
 * Lists the reports for the company's people, describes the form in which a report's parameters
 * are chosen, and makes the report itself. The path that the catalogue hands out leads find back
 * to the report in both later steps. Parameters travel as names and values in two parallel lists,
 * which are joined by position into given; choices, facts and table are worked out from that map.
 */
import type { Database } from 'node-sqlite3-wasm'
import { BadRequest, readPairs, reply, type Keys, type Row } from '../protocol'
import type { User } from '../users'
import { reportHtml, reportPdf } from './reportPage'
import { reports, type Given, type Parameter, type Report } from './reports'

/** The pages that stand beside the web service. */
export const REPORTS = '/Kelbrants/'
export const reportPages = { parameters: 'GetParams.aspx', viewer: 'Viewer.aspx' }

/**
 * A Set keeps the order of first appearance, and the catalogue numbers the groups by it: Sales is
 * 1, Warehouse 2.
 */
const groups = [...new Set(reports.map(({ group }) => group))]
const pathOf = ({ group, name }: Report): string => `/${group}/${name}`

function find(path: string | undefined): Report {
  const report = reports.find((known) => pathOf(known) === path)
  if (!report) throw new BadRequest('No such report', 404)
  return report
}

/** The groups of reports, then the reports. They are for the company's people. */
export const reportCatalogue = ({ cAccountId }: User): string =>
  reply(
    {
      Result: (cAccountId ? [] : groups).map((name, index) => ({
        cReportServerGroupId: index + 1, name, iconPath: 'chart1.png',
      })),
    },
    {
      Result: (cAccountId ? [] : reports).map((report, index) => ({
        cReportServerId: index + 1,
        cReportServerGroupId: groups.indexOf(report.group) + 1,
        name: report.name,
        description: report.description,
        pathName: report.name,
        fullpath: pathOf(report),
        iconPath: report.iconPath,
        parentId: 0,
      })),
    },
  )

/** What is asked for a report, as far as the values given so far tell, and what can be chosen. */
export function reportParameters(db: Database, form: string): string {
  // The form may repeat params and values, once for each parameter; readKeys would keep only the
  // last of them.
  const pairs = readPairs(form)
  const all = (key: string): string[] => pairs.filter(([name]) => name === key).map(([, value]) => value)
  const { parameters } = find(all('path')[0])
  const values = all('values')
  const given: Given = new Map(all('params').map((name, index) => [name, values[index] ?? '']))

  // A parameter that follows another has nothing to choose from until that one has a value:
  // customers are looked up only once a route is given.
  const choicesOf = ({ choices, follows }: Parameter): Row[] =>
    follows && !given.get(follows) ? [] : (choices?.(db, given) ?? [])
  // A blank value that was given stays blank in values, as ?? turns to the default only where the
  // name is absent. viewReport uses || and so fills blanks, too.
  const describe = (parameter: Parameter): Row => {
    const {
      name,
      description,
      datatype,
      multivalue = false,
      allowblank = false,
      follows = '',
      first,
      choices,
    } = parameter
    return {
      name,
      description,
      datatype,
      multivalue,
      allowblank,
      querybased: !!choices,
      visible: true,
      state: follows && !choicesOf(parameter).length ? 'MissingValidValue' : 'HasValidValue',
      dependencies: follows,
      dependents: parameters
        .filter((other) => other.follows === name)
        .map((other) => other.name)
        .join(),
      values: given.get(name) ?? first?.() ?? '',
    }
  }
  // The choices of all parameters share one result set; param tells whose each one is.
  return reply(
    { Result: parameters.map(describe) },
    {
      Result: parameters.flatMap((parameter) =>
        choicesOf(parameter).map((choice) => ({ param: parameter.name, ...choice })),
      ),
    },
  )
}

/** What was chosen, in the words of the form. */
function tell(db: Database, { parameters }: Report, given: Given): string[] {
  return parameters
    .filter(({ name }) => given.get(name))
    .map((parameter) => {
      const values = given.get(parameter.name)!.split(',')
      const choices = parameter.choices?.(db, given) ?? []
      // String lets an id that the database returns as a number match the text of the form. A
      // value without a choice, such as a date, is shown as it was entered.
      const names = values.map((value) => choices.find((choice) => String(choice.value) === value)?.name ?? value)
      return `${parameter.description}: ${names.join(', ')}`
    })
}

/** A report as a page or, where a file is asked for, as a PDF. */
export function viewReport(db: Database, user: User, keys: Keys): { type: string; content: Buffer } {
  if (user.cAccountId) throw new BadRequest('Only for the people of the company', 403)
  const report = find(keys.get('path'))
  // A missing key becomes one blank entry. So a report without parameters, such as Stock, passes
  // the check below with one blank name and one blank value.
  const [names, values] = ['params', 'values'].map((key) => (keys.get(key) ?? '').split('|'))
  const expected = report.parameters.map(({ name }) => name)
  if (names.filter(Boolean).some((name) => !expected.includes(name)) || names.length !== values.length) {
    throw new BadRequest(`The report takes ${expected.join(', ') || 'no parameters'}, and a value for each`)
  }
  const firstOf = (name: string): string =>
    report.parameters.find((parameter) => parameter.name === name)?.first?.() ?? ''
  // A blank startDate becomes the day 30 days ago and so appears among the facts. endDate has no
  // default here: it stays blank, tell leaves it out, and make puts in today.
  const given: Given = new Map(names.map((name, index) => [name, values[index] || firstOf(name)]))
  const made = {
    title: report.name,
    facts: [...tell(db, report, given), `Made: ${new Date().toISOString().slice(0, 16).replace('T', ' ')} UTC`],
    table: report.make(db, user, given),
  }
  return keys.get('render') === 'PDF'
    ? { type: 'application/pdf', content: reportPdf(made) }
    : { type: 'text/html; charset=utf-8', content: Buffer.from(reportHtml(made)) }
}

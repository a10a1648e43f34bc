/*
 * Turns stored results into reports as slides and PDF. A request turns the valid results into
 * rows, stores them with the report and starts the slow work, which writes both files and adds
 * their addresses to the record. The caller asks for the files separately and gets an empty list
 * until they are there. One key, such as "tco", links the entrance, the rows and the heading of a
 * report.
 */
import { findKey } from 'es-toolkit'
import { salesForce } from '@/api/audience'
import {
  createSolutionFile,
  entrances,
  getSolutionResult,
  reportLanguages,
  type Currency,
  type ReportParams,
} from '@/api/marketing/energyCalculation'
import { collection } from '@server/core/database'
import { pdf, slides } from '@server/core/documents'
import { saveMadeFile } from '@server/core/files'
import { refuseUnless } from '@server/core/refusal'
import { serve, type Call } from '@server/core/serve'
import { slowWork } from '@server/core/slowWork'
import { truckOf } from './catalogue'
import { validResults, seenConditions, resultsOf, type Results } from './records'

/** The headings of each report, in the order of `reportLanguages`. */
const headings = {
  tco: [
    'TCO测算报告',
    'Total cost of ownership',
    'Analyse TCO',
    'التكلفة الإجمالية للملكية',
    'Custo total de propriedade',
    'Стоимость владения',
  ],
  stops: [
    '补能规划报告',
    'Charging plan',
    'Plan de recharge',
    'خطة الشحن',
    'Plano de recarga',
    'План зарядки',
  ],
  payback: [
    '投资回收期报告',
    'Investment payback',
    'Retour sur investissement',
    'استرداد الاستثمار',
    'Retorno do investimento',
    'Окупаемость инвестиций',
  ],
  route: ['工况', 'Route', 'Trajet', 'المسار', 'Rota', 'Маршрут'],
  truck: ['车型', 'Truck', 'Camion', 'الشاحنة', 'Modelo', 'Модель'],
  years: [
    '回收期（年）',
    'Payback (years)',
    'Amortissement (ans)',
    'فترة الاسترداد (سنوات)',
    'Retorno (anos)',
    'Окупаемость (лет)',
  ],
  fuel: [
    '燃油卡车五年成本',
    'Diesel, 5 years',
    'Diesel, 5 ans',
    'ديزل، 5 سنوات',
    'Diesel, 5 anos',
    'Дизель, 5 лет',
  ],
  electric: [
    '电动卡车五年成本',
    'Electric, 5 years',
    'Batterie, 5 ans',
    'كهرباء، 5 سنوات',
    'Bateria, 5 anos',
    'Электро, 5 лет',
  ],
  carbon: [
    '碳收益',
    'Carbon revenue',
    'Revenu carbone',
    'عائد الكربون',
    'Receita de carbono',
    'Углеродный доход',
  ],
  leg: ['路段', 'Leg', 'Section', 'المرحلة', 'Trecho', 'Участок'],
  investment: ['总投资', 'Investment', 'Investissement', 'الاستثمار', 'Investimento', 'Инвестиции'],
  income: ['月收入', 'Monthly income', 'Revenu mensuel', 'الدخل الشهري', 'Receita mensal', 'Доход в месяц'],
  cost: [
    '月成本',
    'Monthly costs',
    'Charges mensuelles',
    'التكاليف الشهرية',
    'Custos mensais',
    'Расходы в месяц',
  ],
}
type Heading = keyof typeof headings
/**
 * Keeps the key of the heading, not its text. The language is applied only when the files are
 * written.
 */
type Row = [Heading, string | number]
type Language = ReportParams['language']

/**
 * Amounts come in units of ten thousand: 12.3456 in CNY becomes "123,456 CNY". Null counts as 0.
 */
const amountIn = ({ currenciesName }: Currency, tenThousands?: number | null) =>
  `${Math.round(tenThousands! * 1e4).toLocaleString('en')} ${currenciesName}`

/** The rows of each report, or undefined if there is no calculation yet. */
const contents: Record<keyof typeof entrances, (latest: Results) => Row[] | undefined> = {
  // The costs are taken from the last entry of each list, so neither list may be empty. Where
  // there is no break-even, a dash stands for the years.
  tco: ({ tco }) =>
    tco && [
      ['years', tco.differenceBackPeriod ?? '--'],
      ['fuel', amountIn(tco, tco.oilCostList!.at(-1)!.cost)],
      ['electric', amountIn(tco, tco.electricCostList!.at(-1)!.cost)],
      ['carbon', amountIn(tco, tco.carbonBenefit)],
    ],
  // Leaves out the first point, so a plan of four points gives three rows. A mileage of 85300 is
  // shown as 85.3 km. A plan without a list of points counts as not calculated.
  stops: ({ stops }) =>
    stops?.refuelPointDataList
      ?.slice(1)
      .map(({ mileage, energy, soc }) => [
        'leg',
        `${(mileage! / 1000).toFixed(1)} km, ${energy} kWh, SOC ${soc}%`,
      ]),
  payback: ({ payback }) =>
    payback && [
      ['years', payback.paybackPeriod ?? '--'],
      ['investment', amountIn(payback, payback.totalInvestment)],
      ['income', amountIn(payback, payback.monthIncome)],
      ['cost', amountIn(payback, payback.totalCost)],
    ],
}

/**
 * The files are missing for as long as the report is being written.
 */
const reports = collection<
  ReportParams & { memberId: number; title: Heading; rows: Row[]; files?: string[] }
>('routeReports')

/**
 * Gets just the id and reads the record when it runs, so the report has to be stored before the
 * work starts.
 */
const writeReport = slowWork<number>('routeReport', 3, async id => {
  const { title, rows, language } = reports.get(id)!
  /** The title and the lines of the report in a language. */
  const textsIn = (chosen: Language): [string, string[]] => {
    // The position of a language in `reportLanguages` is its position in each list of headings.
    // Adding or moving a language there means changing all the lists here.
    const say = (heading: Heading) => headings[heading][reportLanguages.indexOf(chosen)]
    // The pair of title and lines serves both writers: as the one entry of an object for the
    // slides, and spread into two arguments for the PDF.
    return [say(title), rows.map(([heading, value]) => `${say(heading)}: ${value}`)]
  }
  // The PDF's font has no Arabic letters.
  const made = await Promise.all([
    slides(Object.fromEntries([textsIn(language)])),
    pdf(...textsIn(language === 'ar-CN' ? 'en-CN' : language)),
  ])
  // Both files are entered at once, the slides first. A reader never sees one without the other,
  // and if either fails, none is entered.
  reports.update(id, {
    files: [saveMadeFile(`${title}.pptx`, made[0]), saveMadeFile(`${title}.pdf`, made[1])],
  })
})

serve(createSolutionFile, salesForce, (asked, call) => {
  // Any route visible to the caller will do, also a colleague's.
  const { name } = seenConditions(call).need(asked.conditionId)
  // Searches backwards from the entrance's value to its key. The same key then selects the
  // contents and the title.
  const title = findKey(entrances, one => one === asked.entrance)!
  // Costs that have become invalid through a change of the route are dropped first, so such a
  // report is refused like one never calculated. The charging plan isn't affected by that.
  const content = contents[title](validResults(resultsOf(asked)))
  refuseUnless(content, '还没有计算结果')
  // The rows are a copy of the figures at this moment. Later calculations or a new route name
  // don't alter a report already asked for.
  const rows: Row[] = [['route', name], ['truck', truckOf(asked.vehicleModel).name], ...content]
  // The work isn't awaited, so the caller has an answer before the files exist.
  writeReport(reports.insert({ ...asked, memberId: call.member.id, title, rows }).id)
})

/**
 * All four fields have to match, so each language has a report of its own. The last match wins,
 * which is the newest request.
 */
const latestReport = (asked: ReportParams, { member }: Call) =>
  reports
    .where('memberId', member.id)
    .findLast(one =>
      (['conditionId', 'vehicleModel', 'entrance', 'language'] as const).every(
        key => one[key] === asked[key],
      ),
    )

serve(getSolutionResult, salesForce, (asked, call) => {
  const report = latestReport(asked, call)
  // No report means that this member never asked for one, unlike the empty list of one still being
  // written.
  refuseUnless(report, '报告不存在')
  return { fileUrl: report.files ?? [] }
})

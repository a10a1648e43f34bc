/*
 * Describes the steps of a follow-up as data: a step has the stage it stands for and sections of
 * rows, and a row names its control and the field it fills. Showing, locking and resetting are
 * functions in the rows, which work on the current form, the loaded lead or the new answer.
 * `progress.ts` reads the rows through `rowsOf` to tell whether a step is begun or complete, so a
 * changed weight or condition also changes which stage is saved. The positions in
 * `followStatusEnum` depend on the order of `steps`.
 */
import { stages, type ClueRecord, type StepAnswers } from '@/api/digitalMarketing/leads'
import { levels } from '@/api/digitalMarketing/options'
import {
  arriveOptions,
  callTypeOption,
  connectedOptions,
} from '@/areas/digitalMarketing/clue/followUpOptions'
import { pickers, type PickerName } from '@/areas/digitalMarketing/clue/myClues/pickers'

export type FollowUpForm = ClueRecord & StepAnswers
type Field = keyof FollowUpForm

export interface Row {
  control: 'choice' | 'picker' | 'phone' | 'count' | 'text' | 'time' | 'screenshot' | 'sms' | 'trucks'
  /**
   * Several rows may share a field. The working conditions, for example, are optional at the first
   * call and required at the product step, and both rows edit the same value.
   */
  field: Field
  label?: string
  placeholder?: string
  /** Any `required` or `begins` row begins a step, and all `required` ones complete it. `starred` only shows a star. */
  weight?: 'required' | 'starred' | 'begins'
  options?: typeof connectedOptions
  /**
   * Runs on the form as it is now. A hidden row drops out of `rowsOf`, so it can't keep a step
   * from being complete.
   */
  shown?: (form: FollowUpForm) => boolean
  /** Whether the row is locked, by the lead as it was loaded. */
  locked?: (loaded: FollowUpForm) => boolean
  /** The other fields that a new answer changes. */
  alsoSets?: (answer: number) => Partial<FollowUpForm>
}

export interface Step {
  name: string
  /**
   * The opening step is found by this number, and earlier steps are told by a smaller one, so it
   * must be unique and rise along `steps`.
   */
  followStatus: number
  /**
   * The keys are the headings, and their order is the order of the rows.
   */
  sections: Record<string, Row[]>
}

const required = { weight: 'required' } as const
const begins = { weight: 'begins' } as const

/**
 * The first call fixes the control, the second one the field. `more` is spread last, so it can
 * replace the label.
 */
const row =
  (control: Row['control']) =>
  (field: Field, label?: string, more?: Partial<Row>): Row => ({ control, field, label, ...more })
const choice = row('choice')
/**
 * The field comes from `pickers`. The label stays `undefined` unless `more` brings one, as it does
 * for the tasting officer.
 */
const picker = (name: PickerName, more?: Partial<Row>) => row('picker')(pickers[name].field, undefined, more)
const screenshot = (field: Field, more?: Partial<Row>) => row('screenshot')(field, '微信截图', more)
/**
 * Required only after a call that got through: for a missed one the row is hidden, and the step
 * can be complete without it.
 */
const callWay = (field: Field, connection: Field) =>
  choice(field, '通话方式', { ...required, options: callTypeOption, shown: form => form[connection] === 1 })

export const steps: Step[] = [
  {
    name: '建联首呼',
    followStatus: stages.firstCall,
    sections: {
      接通电话: [
        choice('phoneConnection', '首呼电话是否接通', {
          ...required,
          options: connectedOptions,
          // Judges the loaded lead and not the form, so a fresh answer doesn't lock itself. A lead
          // still at the first call stays open, one at any later stage is locked.
          locked: loaded => loaded.followStatusPure! > stages.firstCall,
          // A call that got through starts with way 1, "个人手机". A missed one clears the way, whose
          // row is now hidden, and sets the intention level back to undecided, id and name
          // together.
          alsoSets: connected =>
            connected
              ? { firstCallWay: 1 }
              : { firstCallWay: undefined, intentionLevel: levels.undecided, intentionLevelName: '待定' },
        }),
        callWay('firstCallWay', 'phoneConnection'),
        { control: 'sms', field: 'phone', shown: form => form.phoneConnection === 0 },
      ],
      完善标签: [
        choice('buyCarForSelf', '是否本人购车'),
        picker('select_working'),
        picker('select_car'),
        row('count')('intentionCarNum', '意向数量', { placeholder: '请输入意向数量' }),
        picker('select_purchase'),
        picker('select_licensing'),
        picker('select_focusTag'),
        picker('select_delivery'),
      ],
    },
  },
  {
    name: '添加微信',
    followStatus: stages.wechat,
    sections: {
      成功添加: [
        row('phone')('wechatNo', '客户微信号', { ...required, placeholder: '请输入客户微信绑定手机号' }),
      ],
      标准命名: [choice('standardName', '是否完成标准命名', required)],
      发送问候: [choice('sendGreeting', '是否发送问候', required)],
      品牌介绍: [
        choice('brandIntroduction', '是否发送品牌介绍', required),
        screenshot('brandIntroductionScreenshot', begins),
      ],
    },
  },
  {
    name: '锁定产品',
    followStatus: stages.product,
    sections: {
      明确场景: [picker('select_working', required)],
      推荐产品: [picker('select_car', required), { control: 'trucks', field: 'intentionCarTypeName' }],
      配置品鉴官: [
        choice('haveTastingOfficer', '是否有品鉴官', {
          ...required,
          // Either answer clears the officer, so that none is left behind in a hidden row after a
          // "no".
          alsoSets: () => ({ tastingId: undefined, tastingName: '' }),
        }),
        picker('select_tasting', {
          ...required,
          label: '配置品鉴官',
          shown: form => form.haveTastingOfficer === 1,
        }),
      ],
      更新标签: [picker('select_focusTag', required)],
    },
  },
  {
    name: '定时再呼/邀约到店',
    followStatus: stages.secondCall,
    sections: {
      '接通电话/邀约到店': [
        choice('secondPhoneConnection', '再呼电话是否接通', {
          ...required,
          options: connectedOptions,
          // Being past the stage isn't enough, since this step can be skipped. Without a saved 0
          // or 1 the question stays open for an answer.
          locked: loaded =>
            loaded.followStatusPure! > stages.secondCall && [0, 1].includes(loaded.secondPhoneConnection!),
          // Keeps the way in line with its row: 1 as the default after a connected call, nothing
          // after a missed one.
          alsoSets: connected => ({ secondCallWay: connected ? 1 : undefined }),
        }),
        callWay('secondCallWay', 'secondPhoneConnection'),
        choice('customerArrive', '客户是否到店', {
          ...begins,
          options: arriveOptions,
          // A changed answer empties the time, so that a customer who hasn't arrived keeps no
          // arrival time.
          alsoSets: () => ({ arriveShopTime: '' }),
        }),
        row('time')('arriveShopTime', '到店时间', {
          placeholder: '请选择到店时间',
          shown: form => form.customerArrive === 1,
        }),
      ],
      解答抗拒: [
        picker('select_point', required),
        row('text')('otherResistancePoint', '其他抗拒点', { ...begins, placeholder: '请输入其他抗拒点' }),
      ],
      老客户交流: [choice('haveOldCustomer', '是否有老客户交流', required)],
      引导下单: [
        choice('guideOrder', '是否完成引导下单', required),
        screenshot('guideOrderScreenshot', begins),
      ],
    },
  },
  {
    name: '提供方案',
    followStatus: stages.proposal,
    sections: {
      金融报价: [picker('select_purchase', required)],
      活动政策: [choice('eventPolicy', '是否发送活动政策', required)],
      配套产品: [
        choice('haveBuyTrailer', '是否购买挂车', { weight: 'starred' }),
        choice('haveBuyInsurance', '是否购买保险', { weight: 'starred' }),
      ],
      打消疑虑: [choice('dispelDoubts', '是否打消疑虑', required), screenshot('dispelDoubtsScreenshot')],
    },
  },
  {
    name: '逼单成交',
    followStatus: stages.closing,
    sections: {
      初步方案: [choice('preliminaryPlan', '是否完成初步方案', begins)],
      成单互动: [choice('singleInteraction', '是否完成成单互动', begins)],
      最终方案: [choice('finalProposal', '是否提供最终方案', begins), screenshot('finalProposalScreenshot')],
      下单签约: [
        choice('signContract', '是否下定签约', required),
        row('phone')('orderPhone', '下定手机号', { ...required, placeholder: '请输入客户下定手机号' }),
      ],
    },
  },
  { name: '已成单', followStatus: stages.won, sections: {} },
]

/** The positions of the steps with rules of their own. */
export const followStatusEnum = { firstCall: 0, callAgainOrToStore: 3, forcedDeal: 5, completedOrder: 6 }

/**
 * A row without a `shown` condition counts as shown.
 */
export const shownRows = (rows: Row[], form: FollowUpForm) => rows.filter(one => one.shown?.(form) ?? true)
export const rowsOf = (index: number, form: FollowUpForm) =>
  shownRows(Object.values(steps[index].sections).flat(), form)

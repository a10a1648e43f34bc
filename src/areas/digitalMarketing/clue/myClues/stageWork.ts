import { stages, type StepAnswers } from '@/api/digitalMarketing/leads'

type Question = keyof StepAnswers

interface StageWork {
  stage: number
  /** A yes to any of these marks the stage as done. Without questions, a stage is done once the lead has left it. */
  doneBy?: Question[]
  /** The work, each line with the question that ticks it. A line without a question is ticked with the stage. */
  lines: [text: string, question?: Question][]
}

/** The work of each stage. From `wechat` on, the lines are also the guide to the step. */
export const stageWork: StageWork[] = [
  { stage: stages.assigned, lines: [['查看线索信息'], ['当天完成首呼']] },
  {
    stage: stages.firstCall,
    doneBy: ['phoneConnection'],
    lines: [['接通电话', 'phoneConnection'], ['完善标签']],
  },
  {
    stage: stages.wechat,
    doneBy: ['brandIntroduction'],
    lines: [
      ['成功添加'],
      ['标准命名', 'standardName'],
      ['发送问候', 'sendGreeting'],
      ['品牌介绍', 'brandIntroduction'],
    ],
  },
  { stage: stages.product, lines: [['明确场景'], ['推荐产品'], ['配置品鉴官'], ['更新标签']] },
  {
    stage: stages.secondCall,
    doneBy: ['secondPhoneConnection', 'customerArrive'],
    lines: [
      ['接通电话/邀约到店', 'secondPhoneConnection'],
      ['解答抗拒'],
      ['老客户交流'],
      ['引导下单', 'guideOrder'],
    ],
  },
  {
    stage: stages.proposal,
    doneBy: ['dispelDoubts'],
    lines: [['金融报价'], ['活动政策', 'eventPolicy'], ['配套产品'], ['打消疑虑', 'dispelDoubts']],
  },
  {
    stage: stages.closing,
    doneBy: ['signContract'],
    lines: [
      ['初步方案', 'preliminaryPlan'],
      ['成单互动', 'singleInteraction'],
      ['最终方案', 'finalProposal'],
      ['下定签约', 'signContract'],
    ],
  },
]

/** Whether an answer ticks its line. A "no" does too, except for a call that didn't get through. */
export const ticks = (answers: StepAnswers, question: Question) =>
  answers[question] === 1 ||
  (answers[question] === 0 && question !== 'phoneConnection' && question !== 'secondPhoneConnection')

import { homeStations } from '@/api/audience'
import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/employeeManage', {
  'attendance/applyRecord': { title: '申请记录', view: () => import('./attendance/applyRecord.vue') },
  'attendance/locationMap': {
    title: '选择位置',
    view: () => import('./attendance/locationMap.vue'),
    query: query<{ latitude?: string; longitude?: string }>(),
  },
  'attendance/makeUpCard': {
    title: '补卡',
    view: () => import('./attendance/makeUpCard.vue'),
    query: query<{
      type?: string
      date?: string
      signUpConfigId?: string
      busiId?: string
      typeName?: string
      subTypeName?: string
      id?: string
    }>(),
  },
  'attendance/makeUpCardDetail': {
    title: '补卡记录详情',
    view: () => import('./attendance/makeUpCardDetail.vue'),
    query: query<{ id: string }>(),
  },
  index: {
    title: '员工管理',
    view: () => import('./index.vue'),
    menu: {
      code: 'employeeManage',
      audience: homeStations,
      icon: 'calendar-check',
      tone: 'blue',
      name: '日程管理',
    },
  },
  'plan/addVisitPlan': { title: '添加拜访计划', view: () => import('./plan/addVisitPlan.vue') },
  'plan/visitPlan': { title: '拜访计划', view: () => import('./plan/visitPlan.vue') },
  'workMatter/addWokMatterNoClock': {
    title: '编辑',
    view: () => import('./workMatter/addWokMatterNoClock.vue'),
    query: query<{ calendarId?: string; id?: string; date?: string }>(),
  },
  'workMatter/addWorkMatter': {
    title: '工作事项',
    view: () => import('./workMatter/addWorkMatter.vue'),
    query: query<{ calendarId?: string; id?: string; date?: string }>(),
  },
  'workMatter/icsDetail': {
    title: '客户声音',
    view: () => import('./workMatter/icsDetail.vue'),
    query: query<{ workId?: string }>(),
  },
  'workMatter/icsFilling': {
    title: '客户声音',
    view: () => import('./workMatter/icsFilling.vue'),
    query: query<{ id?: string; visitName?: string; customerName?: string; customerId?: string }>(),
  },
  'workMatter/icsList': {
    title: '客户声音',
    view: () => import('./workMatter/icsList.vue'),
    menu: { code: 'customerSound', audience: homeStations, icon: 'message-square-quote', tone: 'violet' },
  },
  'workMatter/icsProcessProgress': {
    title: '客户声音',
    view: () => import('./workMatter/icsProcessProgress.vue'),
    query: query<{ workId?: string }>(),
  },
  'workMatter/locationSetting': { title: '定位设置', view: () => import('./workMatter/locationSetting.vue') },
  'workMatter/testService': { title: '日志', view: () => import('./workMatter/testService.vue') },
  'workMatter/workMatterDetail': {
    title: '查看',
    view: () => import('./workMatter/workMatterDetail.vue'),
    query: query<{ id: string }>(),
  },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}

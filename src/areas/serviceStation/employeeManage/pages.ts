import { definePages, query } from '@/runtime/pages'

const pages = definePages('/serviceStation/employeeManage', {
  'attendance/applyRecord': { title: '申请记录' },
  'attendance/locationMap': { title: '选择位置', query: query<{ latitude?: string; longitude?: string }>() },
  'attendance/makeUpCard': {
    title: '补卡',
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
  'attendance/makeUpCardDetail': { title: '补卡记录详情', query: query<{ id: string }>() },
  index: { title: '员工管理' },
  'plan/addVisitPlan': { title: '添加拜访计划' },
  'plan/visitPlan': { title: '拜访计划' },
  'workMatter/addWokMatterNoClock': { title: '编辑', query: query<{ calendarId?: string; id?: string }>() },
  'workMatter/addWorkMatter': { title: '工作事项', query: query<{ calendarId?: string; id?: string }>() },
  'workMatter/icsDetail': { title: '客户声音', query: query<{ workId?: string }>() },
  'workMatter/icsFilling': {
    title: '客户声音',
    query: query<{ id?: string; visitName?: string; customerName?: string; customerId?: string }>(),
  },
  'workMatter/icsList': { title: '客户声音' },
  'workMatter/icsProcessProgress': { title: '客户声音', query: query<{ workId?: string }>() },
  'workMatter/locationSetting': { title: '定位设置' },
  'workMatter/testService': { title: '日志' },
  'workMatter/workMatterDetail': { title: '查看', query: query<{ id: string }>() },
})
export default pages

declare module '@/runtime/pages' {
  interface Addresses extends AddressesOf<typeof pages> {}
}

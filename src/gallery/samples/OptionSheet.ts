import OptionSheet from '@/kit/sheets/OptionSheet.vue'
import { samples } from '@/gallery/samples'

const people = [
  { id: 1, name: '陈立', phone: '13800138001' },
  { id: 2, name: '周宁', phone: '13800138002' },
  { id: 3, name: '吴志强', phone: '13800138003', disabled: true },
  { id: 4, name: '岚川市恒远物流有限公司澄湾港分公司车队调度中心负责人赵敏', phone: '13800138004' },
]
const goals = ['需求沟通', '试驾邀约', '合同签订', '其他'].map((name, index) => ({ id: index + 1, name }))

export default samples(OptionSheet, {
  single: { props: { title: '请选择联系人', options: people, noteKey: 'phone', chosen: 2, clearable: true } },
  multiple: {
    props: {
      title: '请选择拜访目的(可多选)',
      countLabel: '已选择拜访目的数量：',
      options: goals,
      chosen: '1,2,看车',
      multiple: true,
      takesText: (option: { name: string }) => option.name === '其他',
    },
  },
  'one tap': { props: { title: '维修员列表', options: people, noteKey: 'phone', instant: true } },
  'all first': {
    props: {
      title: '客户类型',
      options: [{ id: 0, name: '全部' }, ...goals],
      chosen: [0],
      multiple: true,
      allFirst: true,
    },
  },
  'select all': { props: { title: '多选', options: goals, multiple: true, selectAll: true } },
  search: {
    props: {
      title: '请选择车型',
      options: Array.from({ length: 60 }, (_, index) => ({ id: index, name: `KT${index * 7 + 300} 牵引车` })),
      searchable: true,
      narrows: true,
    },
  },
  '5,000 entries': {
    props: {
      title: '请选择配件',
      options: Array.from({ length: 5000 }, (_, id) => ({ id, name: `配件 ${id + 1}` })),
      chosen: 2999,
    },
  },
  'long notes': {
    props: {
      title: '选择地址',
      noteKey: 'address',
      instant: true,
      options: [
        { id: 1, name: '恒远物流园', address: '浙江省杭州市萧山区新街街道澄湾港区九号路1288号' },
        { id: 3, name: '澄湾港务集团三期集装箱码头', address: '萧山区新街街道九号路1288号' },
        { id: 2, name: '澄湾港务集团三期集装箱码头', address: '九号路' },
      ],
    },
  },
  empty: { props: { title: '请选择联系人' } },
  'own fields and texts': {
    props: {
      title: '请选择车辆',
      options: [{ vin: 'LKV00000000000001', plate: '浙A·12345' }],
      labelKey: 'plate',
      valueKey: 'vin',
      confirmText: '绑定',
      dimsEmpty: true,
      keep: true,
    },
  },
  refuses: {
    props: {
      title: '多选',
      options: goals,
      multiple: true,
      checks: (chosen: unknown[]) => [[chosen.length < 2, '请至少选择两项']],
    },
  },
  'nothing found': {
    props: { title: '请选择联系人', searchable: true, placeholder: '姓名 / 电话', emptyText: '暂无联系人' },
  },
})

import { markRaw, type Component } from 'vue'
import CardTransportCapacity from '@/features/customerBook/cardTransportCapacity.vue'
import { defaultTransport, type CustomerParams } from '@/features/customerBook/customerForm'
import CompletionRecord from '@/features/customerBook/CompletionRecord.vue'
import TabContacts from '@/features/customerBook/tabContacts.vue'
import TabCustomerAddress from '@/features/customerBook/tabCustomerAddress.vue'
import TabCustomerRequirement from '@/features/customerBook/tabCustomerRequirement.vue'
import TabExistingVehicles from '@/features/customerBook/tabExistingVehicles.vue'
import TabPainPoint from '@/features/customerBook/tabPainPoint.vue'
import TabRemark from '@/features/customerBook/tabRemark.vue'
import TabSubFleet from '@/features/customerBook/tabSubFleet.vue'
import TabUserTag from '@/features/customerBook/tabUserTag.vue'
import TabVisitRecord from '@/features/customerBook/tabVisitRecord.vue'
import { samples } from '@/gallery/samples'
import CustomerTab from './CustomerTab.vue'

const state = (tab: Component, customer: Partial<CustomerParams> = {}, inputs = {}) => ({
  props: { tab: markRaw(tab), customer, inputs },
})

const contact = {
  name: '钱卫东',
  phone: '13705700001',
  sex: '男' as const,
  position: '车队长',
  decisionType: 2,
  decisionTypeName: '车队长',
}
const truck = { carCate: 1, carCateName: '牵引车', carBrand: '宏途', num: 12 }
const fleet = { id: 7, customerId: 7, name: '宁波远航运输有限公司', typeName: 'P类', customerCars: [truck] }
const requirement = {
  id: 3,
  updateTime: '2026-12-01 09:20:00',
  predictBuyTime: '2027-03',
  truckRefResps: [{ predictBuyCarId: 'KT6-423', predictBuyCarName: 'KT6 纯电牵引车 423kWh', buyNum: 4 }],
}
const painPoint = {
  id: 5,
  category: 2,
  blockDesc: '现有车辆补能排队时间长，影响每天的周转趟次。',
  resolveCase: '按线路测算换电方案，推荐两座换电站。',
}
const licence = {
  province: '33',
  provinceName: '浙江省',
  city: '3302',
  cityName: '宁波市',
  area: '330206',
  areaName: '北仑区',
  address: '明州路128号',
  latitude: null,
  longitude: null,
}

export default samples(CustomerTab, {
  'contacts, new': state(TabContacts, { pageType: 'add' }),
  'contacts, one locked': state(TabContacts, {
    contactInfos: [
      { ...contact, canModify: true },
      { ...contact, phone: '137****0001' },
    ],
  }),
  'contacts of a person': state(TabContacts, {
    customerCate: '3',
    contactInfos: [{ ...contact, canModify: true }],
  }),
  'fleets, one locked': state(TabSubFleet, { carTeams: [{ ...fleet, canModify: true }, fleet] }),
  vehicles: state(TabExistingVehicles, { customerCars: [{ ...truck, canModify: true }, truck] }),
  'address of a new customer': state(
    TabCustomerAddress,
    { pageType: 'add' },
    { provinceCityAreaObj: { ...licence } },
  ),
  addresses: state(TabCustomerAddress, {}, { provinceCityAreaObj: { ...licence } }),
  'requirements, none yet': state(TabCustomerRequirement),
  'no demand': state(TabCustomerRequirement, { noDemandReason: '车辆刚更新' }),
  requirements: state(TabCustomerRequirement, {
    intentionResps: [
      { ...requirement, demandFlag: 1, canModify: true },
      { ...requirement, demandFlag: 0, demandCloseReason: '已购车' },
    ],
  }),
  'requirements, none in the pool': state(TabCustomerRequirement, { canModify: false }),
  'pain points': state(TabPainPoint, {
    customerBlockList: [
      { ...painPoint, hasResolved: 0 },
      { ...painPoint, hasResolved: 1, actualResolveCase: '已开通换电站优先通道。' },
      { category: '', blockDesc: '', resolveCase: '', isAdd: true },
    ],
  }),
  'transport, with stations that fall short': state(CardTransportCapacity, {
    transport: { ...defaultTransport(), transportScale: 30, haveStation: 1, meetRequire: 0 },
  }),
  'transport, a station planned': state(
    CardTransportCapacity,
    { transport: { ...defaultTransport(), haveStation: 0, haveStationPlan: 1 } },
    { regionalCustomer: '1' },
  ),
  labels: state(TabUserTag, { labels: [{ labelId: 701, labelName: '重点跟进' }] }),
  'no labels': state(TabUserTag, { canModify: false }),
  remark: state(TabRemark, { remark: '月底前回访，关注对方车队更新预算。' }),
  visits: state(
    TabVisitRecord,
    {
      visitDetailsResps: [
        {
          version: 2,
          endVisitTime: '2026-12-08 15:40:00',
          visitType: 2,
          actualVisitorName: '钱卫东',
          goalList: [{ goal: '了解用车需求' }, { goal: '洽谈报价' }],
          visitContent: '客户对补能时间比较关心。',
          visitedRemarkMap: { visitedRemark: '可以推进', futureOrder: '明年一季度 10 台' },
        },
        {
          version: 1,
          endVisitTime: '2025-06-02 10:05:00',
          visitType: 1,
          goalList: [{ goal: '首次拜访', feedBack: '已建立联系' }],
          nextStepsTime: '2025-06-10',
          nextStepsContent: '送资料',
        },
      ],
    },
    {
      visitTypeDictList: [
        { dicCode: '1', dicValue: '上门拜访' },
        { dicCode: '2', dicValue: '场景调研' },
      ],
    },
  ),
  deals: state(CompletionRecord, {
    contractDealRecordResp: {
      orderResps: [
        {
          checkOutDate: '2026-10-20',
          contractNumber: 'HT202609101',
          totalFinishCount: 3,
          orderDetailResps: [
            { goodsName: 'KT6 纯电牵引车 423kWh', orderNo: 'SO260001' },
            { goodsName: 'KT6 纯电牵引车 423kWh', orderNo: 'SO260002' },
            { goodsName: '充电桩 120kW', orderNo: 'SO260003' },
          ],
        },
      ],
      customerResps: [
        {
          signDate: '2026-09-12',
          contractNumber: 'HT202609101',
          totalProductCount: 5,
          productCustomerResps: [
            {
              productChannel: 1,
              productName: 'KT6 纯电牵引车 423kWh',
              productCount: 5,
              productMeasurement: '台',
            },
          ],
        },
      ],
    },
  }),
  'no deals': state(CompletionRecord),
})

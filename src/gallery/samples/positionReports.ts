import { Switch } from 'vant'
import { defineComponent, h } from 'vue'
import { samples } from '@/gallery/samples'
import { visitLocationInstance } from '@/services/positionReports'

const VisitTrack = defineComponent(
  () => () =>
    h(Switch, {
      modelValue: visitLocationInstance.checkService().status === 'ON',
      'onUpdate:modelValue': (on: boolean) =>
        on ? visitLocationInstance.startService() : visitLocationInstance.stopService(),
    }),
)

export default samples(VisitTrack, { 'track of a visit': {} })

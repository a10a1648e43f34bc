import { defineAsyncComponent, type Component } from 'vue'

/** Loads a part of the app that few users need. After a failure, the next tap tries again. */
export const onDemand = <Part>(load: () => Promise<Part>): Promise<Part> =>
  load().catch(error => {
    console.error(error)
    return new Promise(resolve => {
      addEventListener('click', () => resolve(onDemand(load)), { once: true, capture: true })
    })
  })

export const componentOnDemand = <Shown extends Component>(load: () => Promise<{ default: Shown }>) =>
  defineAsyncComponent<Shown>(() => onDemand(load))

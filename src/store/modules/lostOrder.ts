import { defineStore } from 'pinia'

export const useLostOrderStore = defineStore('lostOrder', {
  state: () => ({
    /** The popup is open that asks why a customer's purchase intention is closed. */
    showPopup: false,
  }),
  actions: {
    setShowPopup(shown: boolean) {
      this.showPopup = shown
    },
  },
})

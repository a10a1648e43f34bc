// Entries of libraries that come without types.
declare module '@vant/touch-emulator'
declare module '@tencentcloud/chat/index.es.js' {
  export { default, type ChatSDK } from '@tencentcloud/chat'
}
declare module '@tencentcloud/chat/modules/*'

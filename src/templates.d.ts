import 'vue'

// Unknown properties fail the type check. These are no mistakes.
declare module 'vue' {
  interface ComponentCustomProps {
    role?: string
  }
  /** For icons in a `v-for`. */
  interface SVGAttributes {
    key?: PropertyKey
  }
}

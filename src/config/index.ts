const environments = {
  dev: {
    SERVER_URL: 'http://dev-api.korvel.example:20318/',
    RTMS_URL: 'https://rtms-test.korvel.example/',
    ELECTRIC_URL: 'https://electric-test.korvel.example/',
  },
  test: {
    SERVER_URL: 'http://dev-api.korvel.example:12318/',
    RTMS_URL: 'https://rtms-test.korvel.example/',
    ELECTRIC_URL: 'https://electric-test.korvel.example/',
  },
  uat: {
    SERVER_URL: 'https://dev-api.korvel.example/',
    RTMS_URL: 'https://rtms-test.korvel.example/',
    ELECTRIC_URL: 'https://electric-test.korvel.example/',
  },
  prod: {
    SERVER_URL: 'https://api.korvel.example/',
    RTMS_URL: 'https://rtms.korvel.example/',
    ELECTRIC_URL: 'https://electric.korvel.example/',
  },
}

export type Environment = keyof typeof environments

/** The build's settings, one `VITE_…` variable each, over the table of the environment. */
export function readConfig(build: Record<string, string | undefined>) {
  const env = (build.VITE_ENV || 'uat') as Environment
  const table = environments[env]
  const MALL_URL = build.VITE_MALL_URL || 'https://mall.korvel.example/'
  return {
    env,
    SERVER_URL: build.VITE_SERVER_URL || table.SERVER_URL,
    RTMS_URL: build.VITE_RTMS_URL || table.RTMS_URL,
    ELECTRIC_URL: build.VITE_ELECTRIC_URL || table.ELECTRIC_URL,
    UPDATE_URL: build.VITE_UPDATE_URL || 'http://update.korvel.example:5247/',
    /** Packages of the app are signed for this key: Base64 of an RSA public key with 2,048 bits. */
    UPDATE_KEY: build.VITE_UPDATE_KEY || '',
    APP_STORE_URL: build.VITE_APP_STORE_URL || 'itms-apps://itunes.apple.com/cn/app/id0000000000',
    /** Where every phone but Apple's gets the app. */
    APP_DOWNLOAD_URL:
      build.VITE_APP_DOWNLOAD_URL ||
      'https://store.korvel.example/korvel-store-bmanagerh5/dist/#/download?app_id=1',
    /** The socket of the push server, for phones without a push service of their own. */
    PUSH_URL: build.VITE_PUSH_URL || '',
    /** The mini programs for referrals and for fleets, by their accounts in WeChat. */
    REFERRAL_MINI_PROGRAM: build.VITE_REFERRAL_MINI_PROGRAM || '',
    FLEET_MINI_PROGRAM: build.VITE_FLEET_MINI_PROGRAM || '',
    /** By which the chat platform knows the app, when it asks for the user's calendar. */
    FEISHU_APP_ID: build.VITE_FEISHU_APP_ID || '',
    /** The knowledge app, and the code under which it signs users in. */
    QUILLET_APP_ID: build.VITE_QUILLET_APP_ID || '',
    QUILLET_SSO_CLIENT: build.VITE_QUILLET_SSO_CLIENT || '',
    /** The web applications of the AI assistants: the company's own (or "local"), its sign-in code, the others. */
    ASSISTANT_URL: build.VITE_ASSISTANT_URL || 'https://assistant.korvel.example',
    ASSISTANT_SSO_CLIENT: build.VITE_ASSISTANT_SSO_CLIENT || 'kqHUSXGCMLOFEVRTAJ',
    AGENT_URL: build.VITE_AGENT_URL || 'https://agents.korvel.example',
    TIM_SDK_APPID: build.VITE_TIM_SDK_APPID || '',
    /** The socket of the company's own chat server, for builds without an application id above. */
    CHAT_URL: build.VITE_CHAT_URL || '',
    /** Under which the map service answers requests from abroad. */
    MAP_KEY: build.VITE_MAP_KEY || '',
    /** The pictures that maps are made of, in GCJ-02: an address with the gaps {z}, {x} and {y}. */
    MAP_TILES: build.VITE_MAP_TILES || '',
    /** The host of static files, such as the pictures of guides. */
    FILE_HOST_URL: build.VITE_FILE_HOST_URL || 'https://files.korvel.example/',
    /** The clearing number of the bank to which bought parts and services are paid. */
    PAYEE_BANK_CODE: build.VITE_PAYEE_BANK_CODE || '313331000014',
    /** Where the agreements and the shared pages lie. */
    MALL_URL,
    CUSTOMER_SERVICE_URL: build.VITE_CUSTOMER_SERVICE_URL || `${MALL_URL}share/web/company/service`,
    /** 32 hexadecimal digits by which the customer service knows the app. */
    CUSTOMER_SERVICE_KEY: build.VITE_CUSTOMER_SERVICE_KEY || '4c8e27b1d95a03f6e1b7c42d8a60f5e9',
    /** Answers the current time in the UTC zone as JSON with `dateTime`. */
    TIME_URL: build.VITE_TIME_URL || 'https://time.korvel.example/api/time/current/zone?timeZone=UTC',
    /** Three digits that every request about an oil order carries. They prove nothing. */
    OIL_ORDER_TOKEN: build.VITE_OIL_ORDER_TOKEN || '100',
    PASSWORD_KEY: build.VITE_PASSWORD_KEY || '',
    LINK_KEY: build.VITE_LINK_KEY || '',
  }
}

export const {
  env,
  SERVER_URL,
  RTMS_URL,
  ELECTRIC_URL,
  UPDATE_URL,
  UPDATE_KEY,
  APP_STORE_URL,
  APP_DOWNLOAD_URL,
  PUSH_URL,
  REFERRAL_MINI_PROGRAM,
  FLEET_MINI_PROGRAM,
  FEISHU_APP_ID,
  QUILLET_APP_ID,
  QUILLET_SSO_CLIENT,
  ASSISTANT_URL,
  ASSISTANT_SSO_CLIENT,
  AGENT_URL,
  TIM_SDK_APPID,
  CHAT_URL,
  MAP_KEY,
  MAP_TILES,
  FILE_HOST_URL,
  PAYEE_BANK_CODE,
  MALL_URL,
  CUSTOMER_SERVICE_URL,
  CUSTOMER_SERVICE_KEY,
  TIME_URL,
  OIL_ORDER_TOKEN,
  PASSWORD_KEY,
  LINK_KEY,
} = readConfig(import.meta.env)

/** The app's package id, which the servers expect with a sign-in. */
export const bundleId = () => 'com.korvel.truck.zenra'

/** Another one, under which updates and menus are kept. */
export const menuBundleId = 'com.korveltruck.zenra'

/** The address under which the web version of the app shows a page, for people outside the app. */
export const webAddress = (path: string, query: Record<string, string | number>) =>
  new URL(`${SERVER_URL}app/#${path}?${new URLSearchParams(query as Record<string, string>)}`, location.href)
    .href

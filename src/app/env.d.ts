/** Variables of the shell in which the app is built; `BuildSettings` tells what holds without them. */
interface ImportMetaEnv {
  readonly FENNOSTRADA_ENVIRONMENT?: string;
  readonly FENNOSTRADA_API_BASE_URL?: string;
  readonly FENNOSTRADA_DEV_HOST?: string;
  readonly FENNOSTRADA_APPLE_AUTH_MODE?: string;
  readonly FENNOSTRADA_WECHAT_APP_ID?: string;
  readonly FENNOSTRADA_WECHAT_UNIVERSAL_LINK?: string;
  readonly FENNOSTRADA_DISTRIBUTION_CHANNEL?: string;
  readonly FENNOSTRADA_DISTRIBUTION_STORE?: string;
  readonly FENNOSTRADA_LEGACY_CHANNEL?: string;
  readonly FENNOSTRADA_LOG_LEVEL?: string;
  readonly FENNOSTRADA_REGION_CHOICE?: string;
  readonly FENNOSTRADA_BUILD?: string;
  readonly FENNOSTRADA_DISPLAY_VERSION?: string;
  readonly FENNOSTRADA_SOURCE?: string;
}

interface Document {
  /** Whether the browser only prepares the page, in case the user opens it. */
  readonly prerendering?: boolean;
}

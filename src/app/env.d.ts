/** Set when the app is built; README.md lists them. */
interface ImportMetaEnv {
  readonly FENNOSTRADA_ENVIRONMENT?: string;
  readonly FENNOSTRADA_API_BASE_URL?: string;
  readonly FENNOSTRADA_DISTRIBUTION_STORE?: string;
  readonly FENNOSTRADA_LOG_LEVEL?: string;
  readonly FENNOSTRADA_BUILD?: string;
}

interface Document {
  /** Whether the browser only prepares the page, in case somebody opens it. */
  readonly prerendering?: boolean;
}

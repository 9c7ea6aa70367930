/** What is fixed when the app is built. Texts are as given; their readers trim them. */
export interface BuildSettings {
  readonly environment: string;
  readonly apiBaseUrl: string;
  readonly devHost: string;
  readonly appleAuthMode: string;
  /** The id under which WeChat knows the app. */
  readonly wechatAppId: string;
  /** Absent: the CN web origin followed by "/wechat/". */
  readonly wechatUniversalLink?: string;
  readonly distributionChannel: string;
  readonly distributionStore: string;
  readonly legacyChannel: string;
  readonly logLevel: string;
  /** Whether a guardian may choose the service region; otherwise it follows from the store that the app came from. */
  readonly regionChoice: boolean;
}

export const defaultBuildSettings: BuildSettings = {
  environment: 'production',
  apiBaseUrl: '',
  devHost: '',
  appleAuthMode: 'live',
  wechatAppId: 'wxfennostrada',
  distributionChannel: '',
  distributionStore: 'official',
  legacyChannel: '',
  logLevel: '',
  regionChoice: false,
};

// node scripts/past.mjs 13800138000 --days 90: gives the account of this phone a plausible past, to look at its statistics.
import { parseArgs } from 'node:util';
import { load } from './load.mjs';
import { root, setUp, stop } from './setup.mjs';

const { values, positionals } = parseArgs({ options: { days: { type: 'string', default: '90' } }, allowPositionals: true });
const [phone = ''] = positionals;
const days = Number(values.days);
if (!/^1[3-9]\d{9}$/.test(phone) || !Number.isInteger(days)) stop('For example: node scripts/past.mjs 13800138000 --days 90');

setUp();
process.chdir(root);

// The service dates what it receives by its own clock. So this script sets the clock back, and moves it on day by day.
const RealDate = Date;
let behind = 0;
const now = () => RealDate.now() - behind;
globalThis.Date = new Proxy(RealDate, {
  construct: (_, given) => Reflect.construct(RealDate, given.length > 0 ? given : [now()]),
  get: (_, name) => (name === 'now' ? now : RealDate[name]),
});

const { playedApp } = await load('backend/played-app.ts');
const { livePast } = await load('backend/past.ts');

const { DATA: dataFolder = '.data', BOOKS: booksFolder = 'backend/books' } = process.env;
try {
  const app = playedApp({ dataFolder, booksFolder });
  await livePast({ app, booksFolder, phone, days, setTime: (at) => (behind = RealDate.now() - at) });
  app.close();
} catch (error) {
  stop(error.message);
}
console.log(`The account of ${phone} has a past of ${days} days in ${dataFolder}. Start the app and sign in with this number.`);

import { quietStation, sleepingFamily, tenPancakes, ticketDesk } from './departure.mjs';
import { cover, packing, shortWinter, springMorning, whiteStation } from './snow.mjs';
import { lastPancake, lostSocks, underTheSea, upTheMountain } from './stations.mjs';

export { cover };
export const pages = [
  quietStation, sleepingFamily, ticketDesk, tenPancakes, lostSocks, underTheSea,
  upTheMountain, lastPancake, whiteStation, packing, springMorning, shortWinter,
];

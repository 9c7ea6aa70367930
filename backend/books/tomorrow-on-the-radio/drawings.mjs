import { firstAnswer, islandEvening, missingSandwich, shyAmongRadios } from './answers.mjs';
import { blueBoatMorning, everyRadioSpeaks, notebook, rockInTheFog } from './fog.mjs';
import { cover, fiveLights, hardestQuestion, redLine, teaForTwo } from './friend.mjs';

export { cover };
export const pages = [
  islandEvening, shyAmongRadios, firstAnswer, missingSandwich, blueBoatMorning, notebook,
  everyRadioSpeaks, rockInTheFog, fiveLights, redLine, hardestQuestion, teaForTwo,
];

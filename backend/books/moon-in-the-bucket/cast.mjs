import { at, color, darker, fade, inside, lighter, line, mix, oval, paper, shape } from '../../../scripts/books/paper.mjs';
import { face } from '../../../scripts/books/face.mjs';
import { limb } from '../../../scripts/books/limb.mjs';

/** Colours of this book's cast; a little light from above on each piece of paper. */
const lit = (hex) => fade(lighter(hex, 0.14), darker(hex, 0.1));
const fur = '#EC6A3C', sock = '#4B2B38', belly = '#FFF1DC';
const mirrored = (points) => [...points, ...points.slice(1, -1).reverse().map(([x, y, corner]) => [-x, y, corner])];

/** An arm in its sleeve: the sleeve ends just before the paw. */
function arm(shoulder, hand, bend, cloth, width, paw, size) {
  const [mx, my] = [(shoulder[0] + hand[0]) / 2 + bend[0], (shoulder[1] + hand[1]) / 2 + bend[1]];
  const length = Math.hypot(hand[0] - mx, hand[1] - my) || 1;
  const back = (width / 2 + size * 0.15) / length;
  return oval(hand[0], hand[1], size, size * 0.94, lit(paw)) + limb([shoulder, [mx, my], [hand[0] + (mx - hand[0]) * back, hand[1] + (my - hand[1]) * back]], [width, width, width * 0.94], cloth);
}

/** Heads turn by moving what is on them: `look` [-1…1, -1…1]. 0,0 is the middle of the head, which is about 240 wide. */
export function foxHead({ mood = 'happy', look = [0, 0], old = false, glasses = old } = {}) {
  const [dx, dy] = [look[0] * 20, look[1] * 14];
  const coat = old ? '#DE7A52' : fur;
  const ear = (side) => {
    const p = (points) => points.map(([x, y, corner]) => [side * x - dx * 0.25, y - dy * 0.3, corner]);
    return shape(p([[22, -70], [44, -124], [78, -166], [99, -150], [108, -92], [100, -26]]), lit(coat))
      + shape(p([[46, -72], [60, -112], [80, -140], [90, -118], [90, -58]]), lit('#7D3440'))
      + shape(p([[55, -138], [78, -167], [99, -151], [105, -116], [80, -132]]), lit(sock));
  };
  const skull = mirrored([[0, -98], [50, -92], [92, -56], [110, -10], [140, 28, true], [108, 44], [118, 64, true], [74, 80], [34, 102], [0, 110]]);
  const cheek = (side) => shape([[dx * 1.1, 32], [side * 26 + dx, 15], [side * 60 + dx * 0.8, 10], [side * 100 + dx * 0.3, 24], [side * 139, 29, true], [side * 107, 45], [side * 117, 64, true], [side * 73, 79], [side * 34, 100], [0, 108], [dx * 0.8, 90]], side < 0 ? belly : mix(belly, '#D9C3B5', 0.25));
  const nose = shape([[-19, -6], [0, -10], [19, -6], [10, 9], [0, 13], [-10, 9]].map(([x, y]) => [x + dx * 1.6, y + 40 + dy]), color.ink) + oval(-6 + dx * 1.6, 36 + dy, 5, 2.6, '#FFFFFF', 0, { opacity: 0.6 });
  const rims = glasses ? [-1, 1].map((side) => oval(side * 46 + dx * 1.15, 0 + dy, 34, 33, '#FFFFFF', 0, { 'fill-opacity': 0.1, stroke: '#E9B84A', 'stroke-width': 6 })).join('') + line([[-13 + dx * 1.2, -4 + dy], [dx * 1.2, -9 + dy], [13 + dx * 1.2, -4 + dy]], '#E9B84A', 6) : '';
  return paper(1, ear(-1), ear(1), shape(skull, lit(coat)), cheek(-1), cheek(1),
    shape([[-15 + dx * 0.4, -97], [dx * 0.4, -99], [15 + dx * 0.4, -97], [8 + dx * 0.9, -48], [dx, -24], [-8 + dx * 0.9, -48]], lighter(coat, old ? 0.6 : 0.3)),
    at(dx * 1.2, -2 + dy, face({ mood, look, size: 14.5, gap: 92, mouth: 72, width: 46, cheeks: color.rose })), mood === 'blow' ? puffed(52, 58, dx, dy) : '', nose, rims);
}

const puffed = (apart, down, dx, dy) => [-1, 1].map((side) => oval(side * apart + dx * 1.4, down + dy, 27, 24, color.rose, 0, { opacity: 0.5 })).join('');

const tail = (turn, coat) => at(-24, -52, paper(1, shape([[0, 14], [-34, 10], [-76, -12], [-112, -60], [-126, -120], [-112, -172], [-86, -200, true], [-60, -160], [-44, -112], [-20, -66], [12, -24]], lit(coat)),
  shape([[-125, -124], [-112, -172], [-86, -200, true], [-60, -160], [-51, -134], [-72, -144, true], [-84, -122], [-103, -142, true]], belly)), { turn });

/**
 * A small fox, 0,0 between the feet, about 400 high. Hands and feet say where they are; everything
 * between them follows. `hug` is something she holds in front of her.
 */
export function maple({ mood, look, tilt = 0, lean = 0, hands = [[-74, -78], [74, -78]], feet = [[-28, 0], [28, 0]], swing = 0, head = [0, 0], hug } = {}) {
  const coat = color.teal;
  const leg = (side) => { const [x, y] = feet[side < 0 ? 0 : 1]; return line([[side * 24, -66], [(side * 24 + x) / 2 + 4, -40 + y / 2], [x, y - 16]], fur, 32) + shape([[x - 22, y - 20], [x + 8, y - 27], [x + 28, y - 10], [x + 27, y + 2], [x - 20, y + 2], [x - 26, y - 8]], lit('#E9A93B')); };
  const sleeve = (side) => arm([side * (hug ? 50 : 36), -146], hands[side < 0 ? 0 : 1], hug ? [side * 20, 0] : [side * 8, 10], darker(coat, 0.14), 32, sock, 17);
  const cape = [[-34, -178], [0, -186], [34, -178], [62, -130], [82, -70], [88, -42], [46, -32], [0, -36], [-46, -32], [-88, -42], [-82, -70], [-62, -130]];
  return at(0, 0, [tail(swing, fur), paper(1, leg(-1), leg(1)), hug ? '' : paper(1, sleeve(-1)),
    paper(1, shape(cape, lit(coat)), line('0,-172 3,-110 0,-42', darker(coat, 0.3), 3), [-138, -106, -74].map((y) => shape([[-15, y - 5], [12, y - 7], [15, y + 4], [-13, y + 7]], color.honey))),
    hug ? hug + paper(1, sleeve(-1)) : '', paper(1, sleeve(1)),
    paper(1, shape([[-64, -174], [-30, -190], [0, -186], [30, -190], [64, -174], [60, -152], [24, -142], [-20, -142], [-60, -152]], lit(color.butter)), line('-46,-158 -10,-152 44,-158', color.honey, 4)),
    at(head[0], -250 + head[1], foxHead({ mood, look }), { turn: tilt })], { turn: lean });
}

/** Maple's grandmother: a longer dress, a shawl, glasses. 0,0 between the feet, about 430 high. */
export function grandma({ mood, look, tilt = 0, lean = 0, hands = [[-70, -96], [70, -96]], head = [0, 0], stick = true, sitting = false } = {}) {
  const dress = color.plum;
  const sleeve = (side) => arm([side * 40, -152], hands[side < 0 ? 0 : 1], [side * 12, 14], lighter(dress, 0.14), 34, sock, 17);
  const skirt = [[-38, -186], [0, -194], [38, -186], [74, -130], [94, -60], [104, -14], [50, -4], [0, -8], [-50, -4], [-104, -14], [-94, -60], [-74, -130]];
  const feet = [-1, 1].map((side) => shape([[side * 34 - 26, -6], [side * 34 - 8, -18], [side * 34 + 22, -14], [side * 34 + 30, 2], [side * 34 - 24, 3]], lit(color.honey)));
  const spots = [[-52, -112], [0, -104], [52, -112], [-76, -66], [-26, -60], [26, -60], [76, -66], [-52, -30], [0, -26], [52, -30]].map(([x, y]) => shape([[x - 7, y, true], [x, y - 9], [x + 7, y, true], [x, y + 9]], color.peach, { opacity: 0.7 }));
  return at(0, 0, [sitting ? '' : tail(-6, '#DE7A52'), paper(1, feet), stick ? paper(1, line([[hands[1][0], hands[1][1] - 14], [hands[1][0] + 6, 0]], color.bark, 10), line([[hands[1][0] - 24, hands[1][1] - 12], [hands[1][0] - 18, hands[1][1] - 30], [hands[1][0], hands[1][1] - 26], [hands[1][0], hands[1][1]]], color.bark, 10)) : '', paper(1, sleeve(-1)),
    paper(1, shape(skirt, lit(dress)), spots, shape([[-104, -18], [-50, -12], [0, -14], [50, -12], [104, -18], [103, -10], [50, 1], [0, -3], [-50, 1], [-103, -10]], color.rose)), paper(1, sleeve(1)),
    paper(2, shape([[-72, -184], [-34, -200], [0, -196], [34, -200], [72, -184], [92, -140], [44, -128], [6, -96, true], [-44, -126], [-92, -140]], lit(color.cream)), [-64, -36, 36, 64].map((x) => line([[x * 0.9, -176], [x * 1.02, -142]], color.peach, 5)), oval(0, -150, 11, 11, color.honey)),
    at(head[0], -262 + head[1], foxHead({ mood, look, old: true }), { turn: tilt })], { turn: lean });
}

/** A frog who is always ready to swim. 0,0 under the belly, about 120 high. */
export function frog({ mood = 'happy', look = [0, 0], hands = [[-50, -8], [50, -8]], legs = true, goggles = 'up' } = {}) {
  const skin = '#86B04F';
  const leg = (side) => shape([[side * 20, -4], [side * 46, -36], [side * 72, -22], [side * 66, 0], [side * 88, 4], [side * 40, 8]], lit(darker(skin, 0.1)));
  const arm = ([x, y], side) => line([[side * 30, -34], [(side * 34 + x) / 2 + side * 8, (-34 + y) / 2], [x, y]], skin, 13) + oval(x, y, 10, 8, skin);
  const eye = (side) => oval(side * 27, -92, 21, 21, lit(skin)) + oval(side * 27 + look[0] * 3, -92 + look[1] * 3, 14, 15, color.cream) + (mood === 'laugh' || mood === 'blow' ? line([[side * 27 - 9, -89], [side * 27, mood === 'laugh' ? -97 : -83], [side * 27 + 9, -89]], color.ink, 4) : oval(side * 27 + look[0] * 7, -92 + look[1] * 6, 7.5, 8.5, color.ink) + oval(side * 27 + look[0] * 7 - 2.5, -95 + look[1] * 6, 2.4, 2.6, '#FFFFFF'));
  const mouths = { happy: line('-32,-56 0,-42 32,-56', color.ink, 4.5), laugh: shape('-32,-58! 0,-52 32,-58! 18,-34 0,-28 -18,-34', '#5B2333') + oval(0, -36, 11, 5, color.rose), cross: line('-24,-46 0,-52 24,-46', color.ink, 4.5), blow: oval(0, -48, 9, 9, '#5B2333'), surprised: oval(0, -46, 9, 11, '#5B2333') };
  return paper(1, legs ? leg(-1) + leg(1) : '', shape([[0, -66], [34, -54], [46, -22], [30, 2], [0, 6], [-30, 2], [-46, -22], [-34, -54]], lit(skin)), oval(0, -18, 25, 22, '#DDE6A8'), arm(hands[0], -1), arm(hands[1], 1),
    shape([[0, -94], [36, -90], [54, -66], [44, -44], [0, -32], [-44, -44], [-54, -66], [-36, -90]], lit(skin)),
    shape([[-44, -96], [-34, -122], [0, -132], [34, -122], [44, -96], [0, -104]], lit(color.coral)), line('-38,-104 0,-113 38,-104', color.cream, 6), eye(-1), eye(1),
    goggles === 'on' ? [-1, 1].map((side) => oval(side * 27, -92, 20, 18, '#BFE6F2', 0, { 'fill-opacity': 0.45, stroke: color.teal, 'stroke-width': 5 })).join('') + line('-7,-92 0,-95 7,-92', color.teal, 5) : '',
    oval(-38, -58, 7, 5, color.coral, 0, { opacity: 0.4 }), oval(38, -58, 7, 5, color.coral, 0, { opacity: 0.4 }), mouths[mood] ?? mouths.happy);
}

/** A bear on his way to bed: nightcap, striped pyjamas, slippers. 0,0 between the feet, about 640 high. */
export function bearHead({ mood = 'happy', look = [0, 0], open = false, cap = true } = {}) {
  const coat = '#8A5A44';
  const [dx, dy] = [look[0] * 20, look[1] * 14];
  const ear = (side) => oval(side * 98 - dx * 0.3, -88, 38, 36, lit(coat)) + oval(side * 98 - dx * 0.3, -84, 20, 19, '#C98F77');
  const nose = shape([[-26, -10], [0, -14], [26, -10], [14, 12], [0, 16], [-14, 12]].map(([x, y]) => [x + dx * 1.5, y + 14 + dy]), color.ink) + oval(-8 + dx * 1.5, 8 + dy, 7, 3.4, '#FFFFFF', 0, { opacity: 0.6 });
  const muzzle = oval(dx * 1.2, 46 + dy, 74, 56, '#D6A584');
  const hat = cap ? [shape([[-112, -64], [-96, -108], [-20, -138], [60, -176], [120, -160], [156, -104], [150, -70, true], [112, -104], [100, -84], [108, -62], [0, -88]], lit(color.sea)), line('-50,-122 -34,-96', color.cream, 9), line('6,-146 22,-98', color.cream, 9), line('66,-172 66,-104', color.cream, 9), line('116,-158 100,-118', color.cream, 9), shape([[-116, -58], [-108, -80], [0, -106], [108, -80], [116, -58], [0, -82]], lit(color.cream)), oval(154, -66, 22, 21, lit(color.cream))] : '';
  return paper(1, ear(-1), ear(1), shape(mirrored([[0, -112], [66, -104], [116, -58], [134, 6], [118, 66], [66, 104], [0, 114]]), lit(coat)), muzzle, at(dx, -20 + dy, face({ mood, look, size: 12.5, gap: 104, mouth: open ? 60 : 92, width: open ? 10 : 50, cheeks: color.coral })), mood === 'blow' ? puffed(56, 60, dx, dy) : '', nose, hat);
}
export function bear({ mood, look, tilt = 0, lean = 0, hands = [[-150, -170], [150, -170]], head = [0, 0], headArt, held = '' } = {}) {
  const coat = '#8A5A44';
  const body = shape(mirrored([[0, -340], [70, -326], [128, -240], [146, -140], [122, -58], [60, -34], [0, -32]]), lit(color.sky));
  const leg = (side) => line([[side * 62, -84], [side * 64, -50]], color.sky, 78) + shape([[side * 64 - 56, 0], [side * 64 - 48, -32], [side * 64, -44], [side * 64 + 50, -30], [side * 64 + 58, 0], [side * 64, 8]], lit(color.berry)) + oval(side * 64, -24, 18, 12, color.rose);
  const inFront = hands[0][0] > -100;
  const sleeve = (side) => inFront ? arm([side * 102, -262], hands[side < 0 ? 0 : 1], [side * 40, 36], darker(color.sky, 0.08), 46, coat, 32) : arm([side * 84, -262], hands[side < 0 ? 0 : 1], [side * 22, 16], darker(color.sky, 0.08), 64, coat, 36);
  return at(0, 0, [paper(1, leg(-1), leg(1)), inFront ? '' : paper(1, sleeve(-1)), paper(1, inside(body, body, [-120, -80, -40, 0, 40, 80, 120].map((x) => line([[x * 0.7, -350], [x * 1.05, -180], [x, -20]], color.cream, 12))), [-268, -210, -152, -94].map((y) => oval(0, y, 9, 9, color.coral)), shape('-70,-330 0,-300! 70,-330 40,-348 -40,-348', color.cream)),
    inFront ? paper(1, sleeve(-1)) : '', paper(1, sleeve(1)), held, at(head[0], -420 + head[1], headArt ?? bearHead({ mood, look }), { turn: tilt })], { turn: lean });
}

/*
 * Builds the figures of a bus story as SVG strings: heads, bodies, a cake and the bus from two
 * sides. The animal heads are separate strings, which friend and runner set on a body and bus sets
 * behind its windows; bear makes his own head, and Dot's head and shell serve her full figure and
 * both bus views. Parts are joined with + from back to front, so reordering them changes what
 * covers what. For the same reason `held` and `tail` must be strings: a list would bring commas
 * into the markup, and a `tail` left out would add the word undefined.
 */
import { at, box, color, darker, face, fade, fadeOut, footing, inside, lighter, line, oval, paper, shape } from '../../../scripts/books/kit.mjs';

/**
 * Dot's head and body both use this, so the neck and the head set on it keep one colour.
 */
const skin = '#F3D9A8';

/** Dot's head with her driver's cap; 0,0 is her chin, her eyes stand 130 above it. */
const dotHead = ({ mood = 'happy', look = [0, 0] } = {}) =>
  paper(2, line('-18,-60 -27,-96 -31,-124', skin, 17) + line('18,-60 27,-96 31,-124', skin, 17) + oval(-31, -130, 19, 20, skin) + oval(31, -130, 19, 20, skin))
  + paper(3, shape('-50,-34 -40,-70 0,-82 40,-70 50,-34 36,-6 0,2 -36,-6', skin) + oval(-31, -32, 11, 7, color.coral, 0, { opacity: 0.4 }) + oval(31, -32, 11, 7, color.coral, 0, { opacity: 0.4 }))
  + paper(2, shape('-35,-70 -34,-94 -4,-104 24,-96 35,-72 0,-80', color.teal) + shape('-40,-66! -12,-78 20,-77 46,-62! 18,-67 -14,-67', color.ink) + oval(0, -90, 7, 7, color.honey))
  + paper(1, at(0, -130, face({ mood, look, white: true, size: 11, gap: 62, mouth: 106, width: 36, cheeks: false })));

/** The shell that gave Dot her name; about 190 wide, 0,0 in its middle. */
const shell = paper(3, oval(0, 0, 94, 88, color.teal) + line('6,4 14,-12 -8,-28 -34,-8 -24,34 22,42 54,10 44,-42 -6,-64 -58,-40 -72,8', darker(color.teal, 0.3), 9)
  + [[-62, 34], [-16, 66], [38, 62], [72, 26], [70, -26], [34, -64], [-30, -70], [-74, -20]].map(([x, y]) => oval(x, y, 8, 8, color.honey)).join(''));

/** Dot from head to tail, 330 high, looking at us. */
export const dot = (how = {}) => footing(-30, 2, 340) + paper(2, shape('-210,3! -130,-20 -20,-34 56,-46 72,-110 78,-180! 152,-180! 158,-90 140,-22 108,2! -40,8', skin) + line('92,-40 100,-34 134,-40', darker(skin, 0.12), 4) + line('90,-62 100,-56 138,-62', darker(skin, 0.12), 4))
  + at(-46, -104, shell, { turn: -8 }) + at(114, -162, dotHead(how), { scale: 1.12 });

/* Her passengers' heads; 0,0 in the middle, about 150 wide. They look out of windows and sit on bodies. */

export const rabbitHead = ({ mood = 'happy', look = [0, 0], ears = 0 } = {}) => {
  const fur = '#F2E4D6';
  // The outline is not mirrored, only moved and turned. `ears` is added to both sides with the
  // same sign, so the pair swings one way: 5 turns them to -5 and 15 instead of -10 and 10.
  const ear = (side) => at(side * 30, -50, shape('-17,10! -26,-60 -14,-122 4,-130 20,-112 22,-50 15,10!', fur) + shape('-8,0! -13,-56 -4,-104 4,-106 10,-56 6,0!', color.rose), { turn: side * 10 + ears });
  // The ears are painted first, behind the head. The teeth come last and only for 'happy' and
  // 'calm'; other moods go without.
  return paper(2, ear(-1) + ear(1)) + paper(3, shape('-74,8 -62,-40 0,-62 62,-40 74,8 50,46 0,56 -50,46', fur) + at(0, -6, face({ mood, look, size: 10, gap: 62, mouth: 34, width: 30 })) + shape('-8,10 8,10 0,20!', color.coral))
    + (mood === 'happy' || mood === 'calm' ? paper(1, box(-7, 33, 7, 12, '#FFFFFF', { corner: 2 }) + box(0.5, 33, 7, 12, '#FFFFFF', { corner: 2 })) : '');
};

/**
 * Unlike the rabbit's, these ears turn against each other: `ears` 10 gives 10 on one side and -10
 * on the other, so they lift or drop as a pair. They are painted after the head and hang over its
 * sides.
 */
export const dogHead = ({ mood = 'happy', look = [0, 0], ears = 0 } = {}) => {
  const [fur, ear] = ['#C98B57', '#7F4D36'];
  return paper(3, shape('-76,0 -64,-48 0,-64 64,-48 76,0 58,44 0,58 -58,44', fur) + shape('14,-60 62,-46 72,-4 52,14 20,6 8,-28', lighter(fur, 0.5)) + shape('-44,26 -20,2 0,-2 20,2 44,26 24,52 0,57 -24,52', color.cream)
    + at(0, -14, face({ mood, look, size: 10, gap: 64, mouth: 46, width: 36 })) + shape('-14,6 0,2 14,6 8,18 0,21 -8,18', color.ink))
    + paper(2, at(-58, -44, shape('8,-12! -26,-14 -48,16 -46,64 -24,78 -6,44 12,14!', ear), { turn: ears }) + at(58, -44, shape('-8,-12! 26,-14 48,16 46,64 24,78 6,44 -12,14!', ear), { turn: -ears }));
};

/**
 * face is told to leave out the mouth, because the bill takes its place. So the mood has to be
 * read here as well: 'joy', 'laugh' and 'surprised' open the bill, and any other mood draws a
 * closed line across it.
 */
export const duckHead = ({ mood = 'happy', look = [0, 0] } = {}) => {
  const fur = '#F8D25C';
  return paper(2, line('-4,-52 -14,-76 -28,-80', fur, 9) + line('2,-54 4,-82 16,-92', fur, 9)) + paper(3, shape('-64,0 -54,-44 0,-60 54,-44 64,0 46,42 0,52 -46,42', fur) + at(0, -10, face({ mood, look, size: 10, gap: 58, mouth: false })))
    + paper(2, shape('-40,10! -16,-3 0,3 16,-3 40,10! 24,28 0,33 -24,28', color.coral) + (['joy', 'laugh', 'surprised'].includes(mood) ? shape('-24,27! 0,35 24,27! 12,48 0,51 -12,48', darker(color.coral, 0.35)) : line('-26,15 0,20 26,15', darker(color.coral, 0.25), 4)));
};

export const bearHead = ({ mood = 'happy', look = [0, 0], grandma = false } = {}) => {
  // bear holds the same two colours for body and limbs, so change them in both places or the head
  // will no longer match.
  const fur = grandma ? '#B08D78' : '#8A5A3F';
  // Grandma's bun comes before the head, which covers its lower edge. Her glasses come last,
  // unfilled so the eyes show through, and stand at -41 and 41, half of the face's `gap` of 82; a
  // new gap means moving them too.
  return paper(2, oval(-70, -66, 32, 31, fur) + oval(70, -66, 32, 31, fur) + oval(-68, -62, 16, 15, color.peach) + oval(68, -62, 16, 15, color.peach)) + (grandma ? paper(2, oval(0, -112, 38, 32, '#EFE9E2') + line('-22,-112 0,-122 22,-110', '#D5CCC4', 4)) : '')
    + paper(3, shape('-104,12 -90,-52 0,-88 90,-52 104,12 72,66 0,82 -72,66', fur) + (grandma ? shape('-88,-50! -50,-80 0,-90 50,-80 88,-50! 44,-58 6,-50! -40,-60', '#EFE9E2') : '') + shape('-48,34 -26,4 0,0 26,4 48,34 28,64 0,70 -28,64', lighter(fur, 0.55))
      + at(0, -16, face({ mood, look, size: 12, gap: 82, mouth: 62, width: 40 })) + shape('-18,10 0,5 18,10 10,25 0,29 -10,25', color.ink)
      + (grandma ? oval(-41, -14, 29, 28, 'none', 0, { stroke: color.berry, 'stroke-width': 5 }) + oval(41, -14, 29, 28, 'none', 0, { stroke: color.berry, 'stroke-width': 5 }) + line('-12,-16 0,-20 12,-16', color.berry, 5) : ''));
};

/**
 * Draws an arm or leg as a line through three points, the middle one pushed sideways by `bend`, at
 * a right angle to the limb. For bear's first arm, from -82,-226 to -124,-96 with bend 26, the
 * halfway point -103,-161 moves to about -128,-169, an elbow pointing outwards. The other arm
 * needs -26 to mirror it, which is why the default bends come in pairs of opposite sign.
 */
const limb = ([x, y], [toX, toY], bend, fill, width) => {
  // When a hand lies exactly on its shoulder the length is 0, and dividing by it would put NaN
  // into the path. With 1 instead, the offset is 0 and all three points fall together.
  const long = Math.hypot(toX - x, toY - y) || 1;
  return line([[x, y], [(x + toX) / 2 - ((toY - y) / long) * bend, (y + toY) / 2 + ((toX - x) / long) * bend], [toX, toY]], fill, width);
};

/** Bear stands on 0,0, 430 high; `held` lies between his body and his arms. */
export const bear = ({ hands = [[-124, -96], [124, -96]], bend = [26, -26], held = '', grandma = false, tilt = 0, ...head } = {}) => {
  const fur = grandma ? '#B08D78' : '#8A5A3F';
  const dress = grandma ? color.plum : color.honey;
  // The order is feet, body, clothes, `held`, arms, head, so the arms close over whatever he
  // holds. `hands` are points in the bear's own space, not offsets from the shoulders. `tilt`
  // turns the head alone; mood, look and the like travel to bearHead in the rest object, while
  // `grandma` is taken out above and has to be passed on by name.
  return footing(0, 0, 260) + paper(2, shape('-86,-70! -94,-20 -90,4 -34,5 -18,-8 -16,-60!', fur) + shape('86,-70! 94,-20 90,4 34,5 18,-8 16,-60!', fur))
    + paper(3, shape('-72,-230 -108,-150 -112,-84 -80,-36 0,-24 80,-36 112,-84 108,-150 72,-230 0,-244', fur) + (grandma
      ? shape('-76,-224! -110,-130 -124,-30! -60,-16 0,-22 60,-16 124,-30! 110,-130 76,-224! 0,-200', dress) + [[-70, -80], [-30, -120], [14, -70], [58, -110], [-16, -46], [76, -56]].map(([x, y]) => oval(x, y, 8, 8, color.peach)).join('')
      : shape('-76,-222! -108,-150 -108,-110! 0,-96 108,-110! 108,-150 76,-222! 0,-196', dress) + line('-108,-126 0,-112 108,-126', color.cream, 8)))
    + held + paper(2, limb([-82, -226], hands[0], bend[0], fur, 52) + limb([82, -226], hands[1], bend[1], fur, 52)) + at(0, -306, bearHead({ grandma, ...head }), { turn: tilt });
};

/** Someone who sits, stands or waves: a small body for the heads above; 0,0 at the feet, the head's middle at -178. */
export const friend = (head, { fill, wear = color.teal, hands = [[-70, -70], [70, -70]], bend = [14, -14] }) => footing(0, 0, 150)
  + paper(2, oval(-28, -8, 27, 15, fill) + oval(28, -8, 27, 15, fill)) + paper(3, shape('-42,-140 -62,-80 -58,-26 0,-12 58,-26 62,-80 42,-140 0,-150', fill) + shape('-46,-138! -64,-84 -62,-56! 0,-46 62,-56! 64,-84 46,-138! 0,-124', wear))
  + paper(2, limb([-46, -118], hands[0], bend[0], fill, 27) + limb([46, -118], hands[1], bend[1], fill, 27)) + at(0, -178, head, { scale: 0.95 });
/**
 * The same values stand inside rabbitHead, dogHead and duckHead. Given as `fill` to friend or
 * runner, they make a body that matches its head, so a colour changed here must change there too.
 */
export const furs = { rabbit: '#F2E4D6', dog: '#C98B57', duck: '#F8D25C' };

/** Running or leaping to the right; 0,0 on the ground under the belly. `legs` [rear, front] feet. */
export const runner = (head, { fill, wear, tail, legs = [[-150, -34], [142, -22]] }) => paper(2, limb([-62, -78], [legs[0][0] + 44, legs[0][1] + 14], 12, darker(fill, 0.16), 32) + limb([56, -80], [legs[1][0] - 40, legs[1][1] + 14], -12, darker(fill, 0.16), 30)) + tail
  + paper(3, shape('-108,-96 -70,-142 20,-142 90,-150 108,-104 74,-66 -20,-56 -92,-58', fill) + (wear === undefined ? '' : shape('62,-154! 100,-152 116,-112 96,-84! 74,-112', wear)))
  + paper(2, limb([-72, -84], legs[0], 16, fill, 38) + limb([66, -86], legs[1], -14, fill, 33)) + at(112, -186, head);

/** Three tiers, icing and a candle; `sway` leans it to one side, tier by tier. 0,0 under its plate, 330 high. */
export const cake = ({ sway = 0, lit = false } = {}) => {
  // `half` is half the width, and `shift` and `turn` act on the middle of the tier's base. The
  // icing runs left to right along the top, then back along nine points, so the outline does not
  // cross itself. For half 116 these go from 103.1 to -103.1; the five even ones hang 36 below the
  // tier's top and the four odd ones 14, which makes the drips.
  const tier = (y, half, tall, fill, icing, shift, turn) => at(shift, y, shape(`${-half},0! ${-half - 3},${-tall * 0.5} ${-half},${-tall} 0,${-tall - 6} ${half},${-tall} ${half + 3},${-tall * 0.5} ${half},0! 0,6`, fill)
    + shape([[-half - 3, -tall + 4], [-half * 0.5, -tall - 12], [half * 0.5, -tall - 12], [half + 3, -tall + 4], ...Array.from({ length: 9 }, (_, i) => [half - (i * half) / 4.5 - half / 9, -tall + (i % 2 ? 14 : 36)])], icing), { turn });
  // Higher tiers take larger shares of `sway`, while the plate stays put: sway 2 moves them by 8,
  // 26 and 54 and the candle by 58. The candle's shift must stay close to the top tier's or it
  // slides off. `lit` adds only the flame.
  return paper(2, oval(0, 4, 142, 17, '#DDEBEA') + oval(0, -1, 122, 11, '#B9D3D2')) + paper(2, tier(-2, 116, 92, '#FBE7C6', color.coral, sway * 4, sway * 0.3)) + paper(2, tier(-98, 86, 82, '#F7C9B4', color.cream, sway * 13, sway * 0.8)) + paper(2, tier(-184, 55, 70, '#FBE7C6', color.honey, sway * 27, sway * 1.4))
    + at(sway * 29, -262, [paper(1, box(-6, -52, 12, 54, color.sea, { corner: 3 }) + line('-5,-36 5,-42', color.cream, 4) + line('-5,-18 5,-24', color.cream, 4)), lit ? paper(1, shape('0,-92! 12,-68 0,-54 -12,-68', color.honey) + shape('0,-78! 6,-66 0,-58 -6,-66', '#FFF6D8')) : '', paper(1, oval(-30, -2, 13, 13, color.berry) + oval(30, 0, 13, 13, color.berry) + oval(-34, -6, 3, 4, '#FFFFFF') + oval(26, -4, 3, 4, '#FFFFFF'))], { turn: sway * 1.6 });
};

/**
 * Both views of the bus take their paint from here, so side and front stay one vehicle.
 */
const red = color.coral;
/**
 * Each of the three lines crosses the whole hub, so turns of 0, 60 and 120 give six spokes. The
 * centre at -52 with radius 54 puts the tyre's lower edge at 2, level with the footing.
 */
const wheel = (x) => at(x, -52, paper(2, oval(0, 0, 54, 54, color.ink) + oval(0, 0, 28, 28, '#DDEBEA') + oval(0, 0, 10, 10, color.ink) + [0, 60, 120].map((turn) => `<g transform="rotate(${turn})">${line('-24,0 24,0', color.ink, 4)}</g>`).join('')));

/**
 * The bus from its side, driving right: 720 long, 400 high, 0,0 on the road under its middle. `riders` sit at the three rear
 * windows; `top` stands on its roof (0,0 there); `night` lights lamps and windows; `dot: false` leaves her seat empty.
 */
export const bus = ({ dot: driver = {}, riders = [], top = '', night = false } = {}) => {
  const glass = night ? '#F2B04E' : '#CFE8EC';
  // Draws one window from its left edge and width; height and corners are fixed. Bus calls it for
  // three riders and for Dot, whose pane is wider.
  const pane = (x, width, rider) => {
    // This one path serves twice, as the cream frame and as the outline given to inside. The
    // frame's attributes go in by replacing '/>', so the string has to keep that ending.
    const outline = `<path d="M${x + 24} -352H${x + width - 24}Q${x + width} -352 ${x + width} -326V-234Q${x + width} -208 ${x + width - 24} -208H${x + 24}Q${x} -208 ${x} -234V-326Q${x} -352 ${x + 24} -352Z"/>`;
    // The frame's stroke of 16 straddles the outline, and the glass painted next covers its inner
    // half, leaving 8 visible. The rider follows the shine, so the head is not streaked. Only
    // undefined means an empty window; pass that, not null, for a free seat.
    return paper(1, outline.replace('/>', ` fill="none" stroke="${color.cream}" stroke-width="16"/>`) + inside(outline, `<rect x="${x}" y="-352" width="${width}" height="144" fill="${fade(glass, lighter(glass, 0.4))}"/>`, shape(`${x + width * 0.55},-356! ${x + width * 0.8},-356! ${x + width * 0.3},-200! ${x + width * 0.05},-200!`, '#FFFFFF', { opacity: 0.28 }), rider === undefined ? '' : at(x + width / 2, -262, rider)));
  };
  // What stands on the roof is painted before the body, so the roof's edge covers its foot.
  // riders[0] sits at the very back; missing ones leave their window empty, and a fourth is
  // ignored. The steering wheel comes after Dot's window and the wheels after the dark arches,
  // each to lie on top.
  return footing(0, 2, 760, 0.4) + at(-20, -398, top)
    + paper(3, shape('-352,-60! -362,-200 -352,-352 -300,-396 0,-402 250,-396 312,-356 338,-220! 366,-196 372,-130 366,-60! 0,-56', fade(lighter(red, 0.16), red))
      + shape('-345,-366 -300,-398 0,-404 250,-398 302,-366! 0,-372', color.cream) + shape('-361,-176! 0,-180 368,-174! 370,-148! 0,-154 -360,-150!', color.cream)
      + shape('-116,-52 -112,-104 -176,-128 -240,-104 -244,-52', darker(red, 0.35)) + shape('124,-52 128,-104 188,-128 252,-104 256,-52', darker(red, 0.35)))
    + pane(-330, 132, riders[0]) + pane(-176, 132, riders[1]) + pane(-22, 132, riders[2])
    + pane(134, 176, driver === false ? '' : [at(-50, 30, shell, { scale: 0.58 }), at(4, 52, dotHead(driver), { scale: 0.81 })])
    + paper(2, line('300,-206 276,-222 280,-252', color.ink, 9)) + paper(2, oval(354, -166, 21, 24, fadeOut('#FFF6D8', color.honey)) + box(330, -92, 56, 24, '#DDEBEA', { corner: 9 }) + box(-376, -92, 40, 24, '#DDEBEA', { corner: 9 }) + box(-362, -140, 14, 26, color.berry, { corner: 5 }))
    + wheel(-178) + wheel(190);
};

/** The bus from the front, like a face: 470 wide, 560 high, 0,0 on the road. */
export const busFront = ({ dot: driver = {}, top = '' } = {}) => {
  // As with the side windows, this path is both frame and outline, and its '/>' is where the
  // stroke gets inserted.
  const glass = '<path d="M-168 -468Q0 -486 168 -468Q190 -462 190 -436V-290Q190 -262 160 -260H-160Q-190 -262 -190 -290V-436Q-190 -462 -168 -468Z"/>';
  // Behind the glass the shell comes before the head, so Dot looks out in front of it, and the
  // steering wheel is painted over both. `dot: false` does not empty the seat in this view:
  // dotHead then falls back to its default mood and look.
  return footing(0, 4, 560, 0.45) + at(0, -548, top) + paper(2, box(-204, -84, 76, 92, color.ink, { corner: 22 }) + box(128, -84, 76, 92, color.ink, { corner: 22 })) + paper(2, shape('-236,-420! -286,-420 -296,-350 -270,-330 -236,-344!', color.ink) + shape('236,-420! 286,-420 296,-350 270,-330 236,-344!', color.ink))
    + paper(3, shape('-226,-48! -242,-260 -222,-500 -160,-550 0,-560 160,-550 222,-500 242,-260 226,-48! 0,-40', fade(lighter(red, 0.16), red)) + shape('-222,-506 -160,-552 0,-562 160,-552 222,-506! 0,-522', color.cream) + shape('-240,-232! 0,-222 240,-232! 238,-206! 0,-196 -238,-206!', color.cream))
    + paper(2, glass.replace('/>', ` fill="none" stroke="${color.cream}" stroke-width="20"/>`) + inside(glass, `<rect x="-200" y="-490" width="400" height="240" fill="${fade('#BFE0E6', '#EAF5F1')}"/>`, shape('40,-500! 110,-500! -20,-240! -90,-240!', '#FFFFFF', { opacity: 0.3 }), at(84, -318, shell, { scale: 0.92, turn: 12 }), at(-26, -290, dotHead(driver), { scale: 1.2 })))
    + paper(2, line('-80,-256 -50,-276 0,-284 50,-276 80,-256', color.ink, 13)) + paper(2, oval(-150, -150, 40, 40, fadeOut('#FFF9E6', color.honey)) + oval(150, -150, 40, 40, fadeOut('#FFF9E6', color.honey)) + line('-70,-140 0,-112 70,-140', color.cream, 15) + box(-220, -78, 440, 34, '#DDEBEA', { corner: 14 }));
};

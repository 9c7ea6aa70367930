/*
 * Draws the pieces of a night scene as SVG markup: sky, stars, moon, plants, bucket, burrow, owl,
 * chair and cup. Each function only builds and returns its piece, mostly around its own 0,0, and a
 * later piece paints over an earlier one, so the order of the parts is the depth of the picture.
 * Where a function takes a seed, it hands it to chance or many, which supply the random draws.
 * moon, bucket, burrow, armchair, reflection and moonCup return lists, not strings: joining one
 * with + would put commas into the markup.
 */
import { at, box, chance, color, darker, fade, footing, glow, lighter, line, many, mix, oval, paper, shape } from '../../../scripts/books/kit.mjs';

/** Paper under a little light from above. */
export const lit = (hex) => fade(lighter(hex, 0.12), darker(hex, 0.1));
/**
 * The rectangle overshoots the picture by 20 on every side: with the defaults it runs from -20 to
 * 1300 across and from -20 to 980 down. Pass numbers, since a width of '1280' would make width +
 * 40 join text into 128040.
 */
export const sky = (width = 1280, height = 960, top = '#141C45', low = '#7FA0BE') => `<rect x="-20" y="-20" width="${width + 40}" height="${height + 40}" fill="${fade(top, low)}"/>`;
export const stars = (count, [left, top, right, bottom], seed = 1) => many(count, (_, random) => {
  // Position and size are drawn before the kind of star, and only the round kind draws once more,
  // for its opacity. A draw added or moved here changes what the later ones receive.
  const [x, y, size] = [random(left, right), random(top, bottom), random(1.5, 3.4)];
  // A draw below 0.72 makes a round star, the rest get four points. That outline is scaled by size
  // * 0.8: at size 2 the tips lie 6.4 from the centre.
  return random() < 0.72 ? oval(x, y, size, size, '#FFF3CF', 0, { opacity: random(0.5, 1) })
    : shape([[0, -4], [0.9, -0.9], [4, 0], [0.9, 0.9], [0, 4], [-0.9, 0.9], [-4, 0], [-0.9, -0.9]].map(([a, b]) => [x + a * size * 0.8, y + b * size * 0.8, true]), '#FFF3CF');
}, seed);

/**
 * light dims the two glows alone; the disc and its spots keep their colours. The glows come first
 * in the list so that the disc covers their middle.
 */
export function moon(x, y, r, { light = 1 } = {}) {
  // Offsets and size are fractions of r, so the spots keep their places at any radius: for r = 100
  // the first lies 34 left of the centre and 24 above it.
  const spot = (dx, dy, size) => oval(x + dx * r, y + dy * r, r * size, r * size * 0.86, '#F0CF86', 0, { opacity: 0.75 });
  return [glow(x, y, r * 3, '#8FA9E0', 0.5 * light), glow(x, y, r * 1.9, '#FFF1C4', 0.62 * light), paper(1, oval(x, y, r, r, fade('#FFF4CF', '#FCDF98')), spot(-0.34, -0.24, 0.2), spot(0.34, 0.16, 0.15), spot(-0.12, 0.5, 0.11), spot(0.16, -0.54, 0.08), spot(-0.56, 0.24, 0.07))];
}

/** Ground from a skyline down to the lower edge. */
export const land = (skyline, hex, { lift = 2, width = 1280, height = 960 } = {}) => paper(lift, shape([[-60, height + 60, true], [-60, skyline[0][1], true], ...skyline, [width + 60, skyline.at(-1)[1], true], [width + 60, height + 60, true]], lit(hex)));

/**
 * Everything is drawn at full size around the foot of the trunk, then at moves and scales it. The
 * tiers go from bottom to top, so each covers the tip of the one below.
 */
export function fir(x, y, size, hex, seed = 1) {
  const random = chance(seed);
  return at(x, y, paper(1, box(-9, -42, 18, 46, '#4B3344'), [0, 1, 2, 3].map((tier) => {
    // Tier 0 has its base at -26 and its tip at -126, tier 3 at -182 and -264. The step of 52 is
    // smaller than any tier's height, which makes them overlap; a step above 82 would begin to
    // open gaps. lean moves only the tip.
    const [base, wide, high, lean] = [-(26 + tier * 52), 84 - tier * 16, 100 - tier * 6, random(-5, 5)];
    return shape([[lean, base - high, true], [wide * 0.42, base - high * 0.42], [wide, base, true], [wide * 0.4, base + 11], [0, base + 4], [-wide * 0.4, base + 11], [-wide, base, true], [-wide * 0.42, base - high * 0.42]], lit(mix(hex, '#BFE0D0', tier * 0.05)));
  })), { scale: size });
}

export function tree(x, y, size, hex, seed = 1) {
  const random = chance(seed);
  // Each point moves by up to 12 both ways, drawn from the tree's own random. The leaves draw
  // theirs from many with seed + 3, so another number of leaves does not alter the crown.
  const crown = [[0, -336], [72, -322], [122, -270], [142, -200], [112, -132], [50, -104], [-50, -104], [-112, -130], [-140, -200], [-118, -272], [-68, -318]].map(([a, b]) => [a + random(-12, 12), b + random(-12, 12)]);
  const vein = darker(hex, 0.3);
  return at(x, y, paper(2, shape('-18,6! -10,-150 10,-150 20,6!', '#55394A'), shape(crown, lit(hex)), line('0,-90 2,-180 34,-240', vein, 6), line('1,-150 -36,-206', vein, 5), line('4,-190 -14,-250', vein, 4),
    many(14, (_, r) => { const [angle, far] = [r(0, 6.28), r(40, 112)]; const [lx, ly] = [Math.cos(angle) * far, -216 + Math.sin(angle) * far * 0.85]; return at(lx, ly, shape('-10,0! 0,-6 10,0! 0,6', lighter(hex, 0.3), { opacity: 0.8 }), { turn: r(0, 180) }); }, seed + 3)), { scale: size });
}

export const tuft = (x, y, size, hex, seed = 1) => at(x, y, many(6, (i, random) => {
  // Subtracting 2.5 centres the six blades: feet run from -22.5 to 22.5, tips from -42.5 to 42.5
  // before the jitter, so the tuft fans outwards. Another count of blades needs another middle.
  const [foot, tip, high] = [(i - 2.5) * 9, (i - 2.5) * 17 + random(-6, 6), random(26, 52)];
  return shape([[foot - 5, 4, true], [(foot + tip) / 2 - 3, -high * 0.5], [tip, -high, true], [(foot + tip) / 2 + 4, -high * 0.45], [foot + 5, 4, true]], mix(hex, '#BFE0D0', random(0, 0.14)));
}, seed), { scale: size });

export const toadstool = (hex = color.coral) => paper(1, shape('-9,2! -7,-28 7,-28 9,2!', lit(color.cream)), shape('-34,-24! -26,-48 0,-60 26,-48 34,-24! 0,-18', lit(hex)), oval(-12, -40, 5, 4, color.cream), oval(8, -48, 4, 3, color.cream), oval(18, -32, 4, 3, color.cream));

/** The bucket: 0,0 in the middle of its bottom, 170 wide, 140 high to the rim. `water` is what one sees in it. */
export function bucket({ water = 'moon', handle = 'up', light = 1 } = {}) {
  const rim = -138;
  // `part` is the bucket's half-width at y as a share of the 84 at the rim. The side narrows to 58
  // at 0, so at -110 it is about 79, hence 0.94, and at -46 about 67, hence 0.79. A hoop that
  // moves needs a new `part` to meet the sides.
  const hoop = (y, part) => shape([[-84 * part, y, true], [-44 * part, y + 16], [0, y + 21], [44 * part, y + 16], [84 * part, y, true], [84 * part - 3, y + 15, true], [44 * part, y + 31], [0, y + 36], [-44 * part, y + 31], [-84 * part + 3, y + 15, true]], lit(color.honey));
  // These are functions so that only the chosen view is built. `water` must be one of the four
  // keys, as calling a missing one throws.
  const seen = {
    moon: () => oval(2, rim + 3, 44, 13.5, '#FFEFBE') + oval(-12, rim, 9, 3, '#F0CF86') + oval(18, rim + 6, 7, 2.4, '#F0CF86') + line([[-66, rim + 2], [-54, rim + 6]], '#8FB5D6', 3) + line([[56, rim - 2], [66, rim + 1]], '#8FB5D6', 3),
    dark: () => line([[-44, rim], [-22, rim + 5]], '#45699A', 3), low: () => oval(0, rim + 6, 60, 12, '#16294D'), empty: () => '',
  };
  // Any `handle` other than 'up' or 'down' finds no arc here, and the bucket is drawn without a
  // handle.
  const arc = { up: [[-82, rim + 8], [-64, rim - 62], [0, rim - 96], [64, rim - 62], [82, rim + 8]], down: [[-82, rim + 8], [-62, rim + 56], [0, rim + 80], [62, rim + 56], [82, rim + 8]] }[handle];
  const wire = arc ? line(arc, '#5E4A55', 7) + (handle === 'up' ? line([[-24, rim - 91], [0, rim - 96], [24, rim - 91]], color.honey, 15) : '') : '';
  // A raised handle is painted first, behind the bucket, a lowered one last, across its front. The
  // staves lean in with the sides: the one at 60 ends at 44.4, the one at 20 at 14.8. Only 'moon'
  // adds the glow, the one thing `light` changes.
  return [paper(1, handle === 'up' ? wire : '', shape([[-84, rim, true], [-58, 0], [-40, 12], [0, 17], [40, 12], [58, 0], [84, rim, true]], lit('#B5714A')),
    [-60, -20, 20, 60].map((x) => line([[x, rim + 20], [x * 0.74, 12 - Math.abs(x) * 0.12]], '#7F4A35', 2.5, { opacity: 0.7 })), hoop(rim + 28, 0.94), hoop(-46, 0.79),
    oval(0, rim, 85, 24, '#DF9F6B'), oval(0, rim + 2, 76, 18.5, water === 'empty' ? '#6D4034' : '#1F3B66'), seen[water](), handle === 'down' ? wire : ''), water === 'moon' ? glow(0, rim - 24, 170, '#FFC25E', 0.5 * light) : ''];
}

/** Grandma's home under the hill: round door, window, a tree on the roof. 0,0 in the middle of the doorstep. */
export function burrow({ door = 'shut', tree: withTree = true } = {}) {
  const earth = '#3F7F6C';
  const frame = oval(0, -112, 96, 122, lit('#7A4E38'));
  // Only 'open' shows the lit opening; any other value draws the shut door.
  const panel = door === 'open' ? oval(0, -110, 80, 108, fade('#FFE2A0', '#F3A95C')) : oval(0, -110, 80, 108, lit(color.berry)) + line('-28,-206 -28,-14', darker(color.berry), 3) + line('28,-206 28,-14', darker(color.berry), 3) + oval(52, -104, 8, 8, color.honey) + oval(0, -148, 24, 24, '#FFDF93') + line('0,-172 0,-124', '#7A4E38', 5) + line('-24,-148 24,-148', '#7A4E38', 5);
  const window = (x, y, r) => oval(x, y, r + 11, r + 11, lit('#7A4E38')) + oval(x, y, r, r, fade('#FFE9B0', '#F6B866')) + line([[x - r, y], [x + r, y]], '#7A4E38', 6) + line([[x, y - r], [x, y + r]], '#7A4E38', 6);
  // The option is renamed to withTree because a local named tree would hide the function called
  // here. The tree comes before the hill, which covers the foot of its trunk, and the doorstep
  // comes last, over the lower edge of the door.
  return [withTree ? tree(150, -300, 0.85, '#2F6E68', 9) : '', paper(2, shape([[-380, 30, true], [-300, -110], [-190, -250], [0, -330], [200, -300], [320, -160], [420, 30, true]], lit(earth))),
    many(12, (_, random) => { const x = random(-250, 300); return tuft(x, -250 + Math.abs(x) * 0.55 + random(0, 50), 0.5, '#5B9C82', Math.round(random(1, 99))); }, 4),
    paper(2, box(196, -342, 44, 70, lit('#A9624A'), { taper: 3 }), box(188, -350, 60, 16, lit('#C47A4F'))),
    paper(2, frame, panel, window(196, -126, 44)), glow(196, -126, 130, '#FFD27A', 0.55), door === 'open' ? glow(0, -100, 260, '#FFD27A', 0.6) : glow(0, -148, 70, '#FFD27A', 0.5),
    paper(1, shape('-120,4! -106,-12 106,-12 120,4! 100,18 -100,18', lit(color.stone)))];
}

/** A trodden way through the grass. */
export const way = (points) => paper(1, shape(points, lit('#C8AE8A')));

/** An owl who has seen it all. 0,0 at its feet, 110 high; `shush` puts a wing to its beak. */
export function owl({ look = [0, 0], shush = false } = {}) {
  const coat = '#9A6B5B';
  // `look` moves pupil and highlight together, 8 for each 1, the same way in both eyes. At [1, 0]
  // the pupil's edge is 17 from the middle of an eye of radius 20, so values much beyond 1 push it
  // out.
  const eye = (side) => oval(side * 21, -72, 20, 20, color.cream) + oval(side * 21 + look[0] * 8, -72 + look[1] * 8, 9, 10, color.ink) + oval(side * 21 + look[0] * 8 - 3, -76 + look[1] * 8, 3, 3, '#FFFFFF');
  // The wings follow the eyes and beak, so the raised one of `shush` lies over the face. Only the
  // wing on the right of the picture changes.
  return paper(1, line('-12,0 -12,8', color.honey, 8), line('12,0 12,8', color.honey, 8), shape('-46,-108! -24,-96 24,-96 46,-108! 44,-60 42,-20 0,4 -42,-20 -44,-60', lit(coat)), shape('0,-52 26,-36 22,-10 0,0 -22,-10 -26,-36', '#D9B08C'), [-1, 0, 1].map((i) => line([[i * 13 - 5, -24], [i * 13, -19], [i * 13 + 5, -24]], coat, 3)), eye(-1), eye(1), shape('-7,-60! 7,-60! 0,-44!', color.honey),
    shape('-44,-66! -54,-34 -36,-6! -32,-40', lit(darker(coat, 0.2))), shush ? shape('44,-56! 46,-26 10,-36 3,-54! 20,-50', lit(darker(coat, 0.2))) : shape('44,-66! 54,-34 36,-6! 32,-40', lit(darker(coat, 0.2))));
}

/** Grandma's chair, 0,0 on the floor below its middle, 400 wide; its two halves leave room for whoever sits in it. */
export const armchair = ({ back = false, front = false } = {}) => [
  back ? [footing(0, 6, 470), paper(3, shape('-170,-40! -182,-240 -168,-440 -90,-500 0,-512 90,-500 168,-440 182,-240 170,-40!', lit(color.teal)), [[-90, -420], [0, -440], [90, -420], [-60, -340], [60, -340]].map(([x, y]) => oval(x, y, 7, 7, color.honey)))] : '',
  front ? [paper(2, shape('-150,-170! -60,-190 60,-190 150,-170! 168,-60 150,-10! 40,4 -40,4 -150,-10! -168,-60', lit(color.honey)), many(3, (i) => line([[-152 - i * 4, -130 + i * 44], [0, -116 + i * 44], [152 + i * 4, -130 + i * 44]], [color.coral, color.cream, color.rose][i], 12))),
    [-1, 1].map((side) => paper(2, shape([[side * 136, -196], [side * 190, -206], [side * 226, -170], [side * 218, -60], [side * 206, 2, true], [side * 140, 2, true], [side * 140, -90]], lit(color.teal)), oval(side * 184, -164, 26, 25, lit(darker(color.teal, 0.12)))))] : ''];

/** What the moon leaves on still water: 0,0 in the middle. */
export const reflection = (rx, ry = rx * 0.36) => [oval(0, 0, rx, ry, fade('#FFF3CC', '#FCDD92')), oval(-rx * 0.32, -ry * 0.26, rx * 0.2, ry * 0.18, '#F0CF86'), oval(rx * 0.34, ry * 0.2, rx * 0.15, ry * 0.13, '#F0CF86'), oval(-rx * 0.08, ry * 0.5, rx * 0.11, ry * 0.1, '#F0CF86')];

/** A cup of tea with a moon in it, seen a little from above. 0,0 in the middle of its foot, 76 wide. */
export const moonCup = (hex = color.cream) => [paper(1, shape('26,-40! 54,-44 54,-14 22,-10! 24,-19! 42,-22 42,-34 27,-31!', lit(darker(hex, 0.08))), shape('-36,-46! -28,-8 -14,1 14,1 28,-8 36,-46!', lit(hex)), oval(0, -47, 36, 15, lighter(hex, 0.45)), oval(0, -46, 31, 11.5, '#7C4332'), oval(1, -46, 16, 7.5, '#FFF0BF')), glow(0, -50, 56, '#FFE3A0', 0.75)];

/**
 * The paper everything is cut from: colours, hand-cut shapes, layers with soft shadows, light.
 * Every function gives SVG text. Points are written 'x,y x,y …'; a point with an exclamation mark
 * is a sharp corner, all others are rounded: shape('0,0! 90,5! 50,80', color.coral).
 */

export const color = {
  coral: '#EC5B3F', teal: '#127C78', cream: '#FFFCF7', ink: '#18213A', sand: '#E5E0D7',
  honey: '#F5B63F', butter: '#FBDD8A', peach: '#F8B595', rose: '#E98A8A', berry: '#B93A4B', plum: '#6A3F63',
  dusk: '#4B4A7D', night: '#232B52', sky: '#A9D6E5', mist: '#DDEBEA', sea: '#3E8FA6',
  moss: '#7C9A4E', leaf: '#A9BE62', pine: '#2F5D50', mint: '#B5D8C0',
  bark: '#7A4E38', cocoa: '#54372E', clay: '#C47A4F', oat: '#EAD3AE', stone: '#A8A39B', snow: '#F6F8F8',
};

const channels = (hex) => [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16));
/** `part` 0 is `from`, 1 is `to`. */
export const mix = (from, to, part) => {
  const end = channels(to);
  return `#${channels(from).map((value, i) => Math.round(value + (end[i] - value) * part).toString(16).padStart(2, '0')).join('')}`;
};
export const darker = (hex, part = 0.2) => mix(hex, '#2A1F3D', part);
export const lighter = (hex, part = 0.25) => mix(hex, '#FFF6E2', part);

/** Fills that change from top to bottom, from left to right, or from the middle outwards. */
export const fade = (top, bottom) => gradient('down', top, bottom);
export const fadeAcross = (left, right) => gradient('across', left, right);
export const fadeOut = (middle, rim) => gradient('out', middle, rim);
const gradient = (way, from, to) => `url(#${way}-${from.slice(1)}-${to.slice(1)})`;

/** The same numbers between `least` and `most` on every run, so that a picture never changes by itself. */
export function chance(seed) {
  let state = Math.imul(seed + 1, 2654435761) >>> 0;
  return (least = 0, most = 1) => {
    state = (state + 0x6d2b79f5) >>> 0;
    let value = Math.imul(state ^ (state >>> 15), state | 1);
    value ^= value + Math.imul(value ^ (value >>> 7), value | 61);
    return least + (((value ^ (value >>> 14)) >>> 0) / 4294967296) * (most - least);
  };
}
/** `count` times what `draw(index, random)` gives. */
export function many(count, draw, seed = 1) {
  const random = chance(seed);
  return Array.from({ length: count }, (_, index) => draw(index, random)).join('');
}

const round = (value) => Math.round(value * 10) / 10;
const attributes = (more) => Object.entries(more).map(([name, value]) => ` ${name}="${value}"`).join('');

function curve(points, closed) {
  const at = (Array.isArray(points) ? points : points.trim().split(/\s+/)).map((point) => {
    const [x, y, corner] = typeof point === 'string' ? [...point.replace('!', '').split(',').map(Number), point.endsWith('!')] : point;
    return { x, y, corner: corner === true };
  });
  const last = at.length - 1;
  const heading = at.map((point, i) => {
    if (point.corner) return { x: 0, y: 0 };
    const before = at[i - 1] ?? (closed ? at[last] : point);
    const after = at[i + 1] ?? (closed ? at[0] : point);
    const length = Math.hypot(after.x - before.x, after.y - before.y) || 1;
    return { x: (after.x - before.x) / length, y: (after.y - before.y) / length };
  });
  // An open line ends as the arc through its last points would, else three points make a beak, not a smile.
  for (const [end, near] of closed || last < 2 ? [] : [[0, 1], [last, last - 1]]) {
    if (at[end].corner || at[near].corner) continue;
    const chord = heading[end];
    const along = 2 * (chord.x * heading[near].x + chord.y * heading[near].y);
    heading[end] = { x: along * chord.x - heading[near].x, y: along * chord.y - heading[near].y };
  }
  let path = `M${round(at[0].x)} ${round(at[0].y)}`;
  for (let i = 0; i < (closed ? at.length : last); i++) {
    const next = (i + 1) % at.length;
    const reach = Math.hypot(at[next].x - at[i].x, at[next].y - at[i].y) * 0.36;
    path += `C${[at[i].x + heading[i].x * reach, at[i].y + heading[i].y * reach, at[next].x - heading[next].x * reach, at[next].y - heading[next].y * reach, at[next].x, at[next].y].map(round).join(' ')}`;
  }
  return closed ? `${path}Z` : path;
}

/** A closed shape cut through the points. */
export const shape = (points, fill, more = {}) => `<path d="${curve(points, true)}" fill="${fill}"${attributes(more)}/>`;

/** An open line with round ends: a limb, a whisker, steam, a road mark. */
export function line(points, stroke, width, more = {}) {
  const d = curve(points, false);
  const drawn = `<path d="${d}" fill="none" stroke="${stroke}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"${attributes(more)}/>`;
  if (width < 12) return drawn;
  // Browsers measure a line without its width: this frame keeps `paper` from cutting thick ones off.
  const numbers = Array.from(d.matchAll(/-?[\d.]+/g), Number);
  const [xs, ys] = [0, 1].map((odd) => numbers.filter((_, i) => i % 2 === odd));
  return `${drawn}<path d="M${Math.min(...xs) - width / 2} ${Math.min(...ys) - width / 2}L${Math.max(...xs) + width / 2} ${Math.max(...ys) + width / 2}" fill="none"/>`;
}

/** An oval as scissors cut it, not as a compass draws it. */
export function oval(x, y, rx, ry, fill, turn = 0, more = {}) {
  const random = chance(Math.round(x * 7 + y * 13 + rx * 3));
  const points = Array.from({ length: 8 }, (_, i) => {
    const angle = (i / 8) * Math.PI * 2;
    const reach = random(0.975, 1.025);
    return [Math.cos(angle) * rx * reach, Math.sin(angle) * ry * reach];
  });
  return `<path d="${curve(points, true)}" fill="${fill}" transform="translate(${round(x)} ${round(y)}) rotate(${turn})"${attributes(more)}/>`;
}

/** A four-sided piece with soft corners; `lean` moves its upper edge sideways, `taper` makes that edge shorter. */
export function box(x, y, width, height, fill, { corner = 8, lean = 0, taper = 0, ...more } = {}) {
  const c = Math.min(corner, width / 2, height / 2);
  const [left, right] = [x + lean + taper, x + width + lean - taper];
  const d = `M${left + c} ${y}Q${(left + right) / 2} ${y - Math.min(3, width / 90)} ${right - c} ${y}Q${right} ${y} ${right} ${y + c}L${x + width} ${y + height - c}Q${x + width} ${y + height} ${x + width - c} ${y + height}Q${x + width / 2} ${y + height + Math.min(3, width / 90)} ${x + c} ${y + height}Q${x} ${y + height} ${x} ${y + height - c}L${left} ${y + c}Q${left} ${y} ${left + c} ${y}Z`;
  return `<path d="${d}" fill="${fill}"${attributes(more)}/>`;
}

/** Pieces moved to a place, turned (degrees), made larger or smaller, or facing the other way. */
export const at = (x, y, content, { scale = 1, turn = 0, flip = false } = {}) =>
  `<g transform="translate(${round(x)} ${round(y)}) rotate(${turn}) scale(${flip ? -scale : scale} ${scale})">${[content].flat(9).join('')}</g>`;

/**
 * Pieces glued together as one layer of paper: edges waver like a scissor cut, catch the light above and
 * throw a soft shadow on what lies behind. `lift` 1 lies flat, 4 stands well off the page.
 */
export const paper = (lift, ...content) => `<g filter="url(#paper-${lift})">${content.flat(9).join('')}</g>`;

/** Content that shows only within a shape: stripes on a scarf, a view through a window. */
export function inside(outline, ...content) {
  const id = `inside-${hash(outline)}`;
  return `<clipPath id="${id}">${outline}</clipPath><g clip-path="url(#${id})">${content.flat(9).join('')}</g>`;
}
const hash = (text) => {
  let value = 7;
  for (const sign of text) value = (Math.imul(value, 31) + sign.codePointAt(0)) >>> 0;
  return value.toString(36);
};

/** Light around a lamp, the sun, a window; laid over what is behind it. */
export const glow = (x, y, radius, hex = '#FFE3A0', strength = 0.7) =>
  `<circle cx="${x}" cy="${y}" r="${radius}" fill="url(#glow-${hex.slice(1)})" opacity="${strength}" style="mix-blend-mode:screen"/>`;

/** Light that falls in a beam through these points: from a lamp, the moon, a torch. */
export const beam = (points, hex = '#FFD890', strength = 0.3) => `<g style="mix-blend-mode:screen" opacity="${strength}">${shape(points, hex, { filter: 'url(#haze)' })}</g>`;

/** Where something stands: without it, things float. */
export const footing = (x, y, width, strength = 0.28) =>
  `<ellipse cx="${x}" cy="${y}" rx="${width / 2}" ry="${Math.max(5, width / 11)}" fill="#2A1F3D" opacity="${strength}" filter="url(#blur)"/>`;

const lights = {
  day: ['#FFF3CF', 0.28, '#5A3F66', 0.16],
  morning: ['#FFE2B0', 0.42, '#6A4A78', 0.16],
  evening: ['#FFC08A', 0.45, '#3E2C62', 0.3],
  night: ['#B9C8FF', 0.14, '#141A40', 0.42],
  lamp: ['#FFD890', 0.4, '#2C1D3E', 0.36],
  grey: ['#E7F0F2', 0.22, '#39445E', 0.22],
};

/** A whole picture: the layers in order from the far ones to the near ones, under one light. */
export function picture(layers, { width = 1280, height = 960, light = 'day' } = {}) {
  const content = layers.flat(9).join('');
  const [sun, sunPart, rim, rimPart] = lights[light];
  const used = (pattern) => [...new Map([...content.matchAll(pattern)].map((match) => [match[0], match])).values()];
  const gradients = used(/url\(#(down|across|out)-(\w{6})-(\w{6})\)/g).map(([, way, from, to]) => {
    const stops = `<stop offset="0" stop-color="#${from}"/><stop offset="1" stop-color="#${to}"/>`;
    const id = `${way}-${from}-${to}`;
    return way === 'out' ? `<radialGradient id="${id}">${stops}</radialGradient>` : `<linearGradient id="${id}" x2="${way === 'across' ? 1 : 0}" y2="${way === 'down' ? 1 : 0}">${stops}</linearGradient>`;
  });
  const glows = used(/url\(#glow-(\w{6})\)/g).map(([, hex]) => `<radialGradient id="glow-${hex}"><stop offset="0" stop-color="#${hex}"/><stop offset=".35" stop-color="#${hex}" stop-opacity=".5"/><stop offset="1" stop-color="#${hex}" stop-opacity="0"/></radialGradient>`);
  const frame = `width="${width}" height="${height}"`;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" ${frame}><defs>${gradients.join('')}${glows.join('')}${Object.entries(filters).filter(([id]) => id === 'fibre' || id === 'grain' || content.includes(`url(#${id})`)).map(([, filter]) => filter).join('')}
<radialGradient id="sun" cx=".3" cy=".12" r=".95"><stop offset="0" stop-color="${sun}" stop-opacity="${sunPart}"/><stop offset=".8" stop-color="${sun}" stop-opacity="0"/></radialGradient>
<radialGradient id="rim" cx=".5" cy=".46" r=".78"><stop offset=".55" stop-color="${rim}" stop-opacity="0"/><stop offset="1" stop-color="${rim}" stop-opacity="${rimPart}"/></radialGradient></defs>
<rect ${frame} fill="${color.cream}"/>${content}
<rect ${frame} fill="url(#rim)" style="mix-blend-mode:multiply"/><rect ${frame} fill="url(#sun)" style="mix-blend-mode:soft-light"/><rect ${frame} fill="url(#sun)" opacity=".45"/>
<rect ${frame} filter="url(#fibre)" style="mix-blend-mode:soft-light" opacity=".34"/>
<rect ${frame} filter="url(#grain)" style="mix-blend-mode:soft-light" opacity=".2"/></svg>`;
}

const filters = {
  ...Object.fromEntries([1, 2, 3, 4].map((lift) => [`paper-${lift}`, `<filter id="paper-${lift}" x="-12%" y="-12%" width="124%" height="130%" color-interpolation-filters="sRGB">
<feTurbulence type="fractalNoise" baseFrequency=".016" numOctaves="2" seed="${lift + 2}"/>
<feDisplacementMap in="SourceGraphic" scale="7" xChannelSelector="R" yChannelSelector="G" result="cut"/>
<feOffset in="cut" dy="${1 + lift * 0.5}" dx="1" result="lower"/>
<feComposite in="cut" in2="lower" operator="out" result="edge"/>
<feColorMatrix in="edge" values="1.12 0 0 0 .09  0 1.12 0 0 .08  0 0 1.12 0 .06  0 0 0 .8 0" result="lit"/>
<feGaussianBlur in="cut" stdDeviation="${1 + lift * 1.6}"/><feOffset dx="${lift * 0.8}" dy="${1 + lift * 2.2}"/>
<feColorMatrix values="0 0 0 0 .13  0 0 0 0 .1  0 0 0 0 .22  0 0 0 ${0.26 + lift * 0.03} 0" result="shadow"/>
<feMerge><feMergeNode in="shadow"/><feMergeNode in="cut"/><feMergeNode in="lit"/></feMerge></filter>`])),
  blur: '<filter id="blur" x="-30%" y="-80%" width="160%" height="260%"><feGaussianBlur stdDeviation="7"/></filter>',
  haze: '<filter id="haze" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="22"/></filter>',
  soft: '<filter id="soft" x="-60%" y="-30%" width="220%" height="160%"><feGaussianBlur stdDeviation="4"/></filter>',
  fibre: '<filter id="fibre" x="0" y="0" width="100%" height="100%" color-interpolation-filters="sRGB"><feTurbulence type="fractalNoise" baseFrequency=".02 .028" numOctaves="5" seed="8"/>'
    + '<feColorMatrix values=".9 .3 0 0 -.1  .9 .3 0 0 -.1  .9 .3 0 0 -.1  0 0 0 0 1"/></filter>',
  grain: '<filter id="grain" x="0" y="0" width="100%" height="100%" color-interpolation-filters="sRGB"><feTurbulence type="fractalNoise" baseFrequency=".22 .3" numOctaves="2" seed="3"/>'
    + '<feColorMatrix values="1.6 0 0 0 -.3  1.6 0 0 0 -.3  1.6 0 0 0 -.3  0 0 0 0 1"/></filter>',
};

import { at, box, cloud, color, fade, glow, inside, lighter, line, many, oval, paper, shape } from '../../../scripts/books/kit.mjs';
import { soft } from './looks.mjs';

const brass = fade('#FBD98A', '#D99A36');

const wheel = (x, r) => oval(x, -r, r, r, soft('#3A3450')) + oval(x, -r, r * 0.8, r * 0.8, soft(color.coral)) + many(6, (i) => {
  const angle = (i * Math.PI) / 6 + 0.2;
  return line([[x - Math.cos(angle) * r * 0.72, -r - Math.sin(angle) * r * 0.72], [x + Math.cos(angle) * r * 0.72, -r + Math.sin(angle) * r * 0.72]], '#FFE7CF', r * 0.1);
}) + oval(x, -r, r * 0.24, r * 0.24, brass);

const night = fade('#2A3566', '#53639C');

/** A lit window; `view` is drawn from its lower middle upwards. */
function pane(x, y, width, height, view = '', lit = true) {
  const glass = `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="16"/>`;
  return box(x - 9, y - 9, width + 18, height + 18, brass, { corner: 22 }) + inside(glass, `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${lit ? fade('#FFE7A6', '#F9BE6A') : night}"/>`, at(x + width / 2, y + height, view))
    + line([[x + 14, y + height * 0.5], [x + width * 0.34, y + 12]], '#FFFFFF', 6, { opacity: 0.3 });
}

/** The engine looks to the right and stands on rails at y 0; 470 long, 330 high. `driver` shows in the cab. */
export const engine = ({ driver = '', lamp = true } = {}) => [
  paper(2, box(-230, -86, 430, 34, soft('#3A3450'), { corner: 8 }), shape('196,-84! 262,-8! 190,-8!', soft(color.honey)), many(3, (i) => line([[206 + i * 6, -66 + i * 18], [206 + i * 18, -12]], '#B97A24', 4))),
  paper(2, box(-60, -216, 250, 138, soft(color.teal), { corner: 46 }), many(3, (i) => line([[-6 + i * 70, -214], [-2 + i * 70, -146], [-6 + i * 70, -80]], '#F2C25B', 7)), oval(190, -148, 18, 66, soft('#0F615E')), line('-40,-186 60,-194 160,-188', '#8FD0C6', 6, { opacity: 0.5 })),
  paper(2, shape('100,-208! 96,-262! 78,-304! 166,-304! 146,-262! 142,-208!', soft('#3A3450')), box(72, -318, 100, 20, brass, { corner: 8 }), shape('8,-210! 12,-244 34,-256 56,-244 60,-210!', brass)),
  paper(3, box(-226, -292, 176, 214, soft(color.coral), { corner: 12 }), pane(-196, -262, 116, 108, driver), line('-212,-126 -66,-126', '#FFE7CF', 6), line('-212,-104 -66,-104', '#FFE7CF', 4)),
  paper(3, shape('-250,-286! -240,-312 -140,-328 -40,-312 -28,-286! -140,-292', soft('#3A3450'))),
  paper(2, wheel(-170, 50), wheel(-50, 40), wheel(50, 40), wheel(146, 40), line('-166,-46 -50,-38 50,-38 146,-38', '#FBD98A', 9)),
  paper(1, box(196, -196, 30, 42, brass, { corner: 8 }), oval(226, -175, 9, 17, '#FFF6D8')),
  lamp ? glow(230, -175, 210, '#FFE6A0', 0.9) : '',
].join('');

/** A carriage 440 long with three windows; `views` fill them from the left. */
export const carriage = ({ hex = color.coral, views = [], lit = true } = {}) => [
  paper(2, box(-212, -72, 424, 24, soft('#3A3450'), { corner: 6 }), wheel(-140, 32), wheel(140, 32), box(206, -66, 46, 10, soft('#3A3450'), { corner: 4 })),
  paper(3, box(-214, -258, 428, 190, soft(hex), { corner: 18 }), shape('-214,-122! 214,-122! 212,-84 206,-70! -206,-70! -212,-84', soft(lighter(hex, 0.72))), line('-210,-122 0,-120 210,-122', '#F2C25B', 6),
    [-190, -52, 86].map((x, i) => pane(x, -232, 104, 92, views[i] ?? '', lit)).join('')),
  paper(3, shape('-232,-252! -222,-282 -120,-300 120,-300 222,-282 232,-252! 0,-258', soft('#3A3450'))),
  lit ? glow(0, -186, 250, '#FFDC95', 0.4) : '',
].join('');

export const rails = (from, to, y = 0) => paper(1, many(Math.ceil((to - from) / 64), (i, random) => box(from + i * 64, y + 2, 34, 18 + random(-2, 2), soft('#7A5A48'), { corner: 4 }), 2), line([[from, y + 4], [to, y + 4]], '#C9CBD6', 7), line([[from, y + 1], [to, y + 1]], '#FFFFFF', 2, { opacity: 0.5 }));

/** Puffs of smoke that grow along a line, in paper. */
export const smoke = (points, { from = 70, to = 210, fill = '#EDEBF2' } = {}) => points.map(([x, y], i) => cloud(x, y, from + ((to - from) * i) / Math.max(1, points.length - 1), i % 2 ? fill : lighter(fill, 0.2), 2)).join('');

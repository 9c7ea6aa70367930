import { shape } from './paper.mjs';

const pairs = (points) => (typeof points === 'string' ? points.trim().split(/\s+/).map((point) => point.split(',').map(Number)) : points);

/** Places along a soft line through the points, each with the direction in which the line runs there. */
export function along(points, count = 18) {
  const through = pairs(points);
  const last = through.length - 1;
  const near = (index) => through[Math.max(0, Math.min(last, index))];
  return Array.from({ length: count + 1 }, (_, step) => {
    const place = (step / count) * last;
    const from = Math.min(last - 1, Math.floor(place));
    const part = place - from;
    const [a, b, c, d] = [near(from - 1), near(from), near(from + 1), near(from + 2)];
    const [x, y] = [0, 1].map((k) => 0.5 * (2 * b[k] + (c[k] - a[k]) * part + (2 * a[k] - 5 * b[k] + 4 * c[k] - d[k]) * part ** 2 + (3 * b[k] - a[k] - 3 * c[k] + d[k]) * part ** 3));
    const [dx, dy] = [0, 1].map((k) => 0.5 * (c[k] - a[k] + 2 * (2 * a[k] - 5 * b[k] + 4 * c[k] - d[k]) * part + 3 * (3 * b[k] - a[k] - 3 * c[k] + d[k]) * part ** 2));
    const length = Math.hypot(dx, dy) || 1;
    return { x, y, dx: dx / length, dy: dy / length };
  });
}

/**
 * A band that bends through the points while its width changes from the first of `widths` to the last:
 * arms, necks, tentacles, scarves, smoke. `tip` 0 cuts its end straight, 1 rounds it.
 */
export function limb(points, widths, fill, { tip = 1, smooth = 18, ...more } = {}) {
  const places = along(points, smooth);
  const half = (step) => {
    const place = (step / smooth) * (widths.length - 1);
    const from = Math.min(widths.length - 2, Math.floor(place));
    const part = place - from;
    return (widths[from] + (widths[from + 1] - widths[from]) * part * part * (3 - 2 * part)) / 2;
  };
  const side = (sign) => places.map(({ x, y, dx, dy }, step) => [x - sign * dy * half(step), y + sign * dx * half(step)]);
  const [start, end] = [places[0], places[smooth]];
  const cap = ({ x, y, dx, dy }, reach) => [x + dx * reach, y + dy * reach];
  return shape([cap(start, -half(0)), ...side(1), cap(end, half(smooth) * tip), ...side(-1).reverse()], fill, more);
}

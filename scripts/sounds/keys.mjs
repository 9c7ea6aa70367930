/* Heard hundreds of times in a row: short, soft, and never sharper than wood. */

/** A small wooden block. */
export const right = (rate) =>
  struck(rate, 0.09, [
    { pitch: 880, loud: 0.2, fades: 0.016 },
    { pitch: 2210, loud: 0.05, fades: 0.006 },
  ]);

/** A soft, low bump that falls a little. */
export const wrong = (rate) =>
  struck(rate, 0.16, [
    { pitch: 233, to: 175, loud: 0.26, fades: 0.045 },
    { pitch: 466, to: 350, loud: 0.05, fades: 0.02 },
  ]);

function struck(rate, seconds, tones) {
  return Float32Array.from({ length: Math.round(seconds * rate) }, (_, i) => {
    const at = i / rate;
    const start = Math.min(1, at / 0.002);
    const end = Math.min(1, (seconds - at) / 0.01);
    return tones.reduce((sum, { pitch, to = pitch, loud, fades }) => {
      const turns = pitch * at + ((to - pitch) * at * at) / (2 * seconds);
      return sum + loud * start * end * Math.exp(-at / fades) * Math.sin(2 * Math.PI * turns);
    }, 0);
  });
}

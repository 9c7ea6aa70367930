/** Only the digits of what was typed. Chinese and Japanese keyboards can write them wide: "１３８". */
export function digitsOf(typed: string): string {
  return typed.normalize('NFKC').replace(/\D/g, '');
}

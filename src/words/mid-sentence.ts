/** The name of something as it stands in the middle of a sentence: "Word" in "Hide word". */
export function midSentence(name: string): string {
  return name.charAt(0).toLowerCase() + name.slice(1);
}

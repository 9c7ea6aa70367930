/** Whether a child has this question before it: most of it is seen, or most of the screen is taken by it. */
export function isQuestionInView(question: Element | null | undefined): boolean {
  if (!question) return false;
  const { top, bottom, height } = question.getBoundingClientRect();
  const seen = Math.min(bottom, innerHeight) - Math.max(top, 0);
  return seen > Math.min(height, innerHeight) / 2;
}

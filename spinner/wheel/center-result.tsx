/** Longer texts are cut, by the width of the wheel. */
const limits = [
  [250, 30],
  [350, 50],
  [400, 100],
  [450, 75],
] as const;

/** What came up, as large as the wheel allows. */
export function CenterResult({ title, width }: { title: string; width: number }) {
  const limit = limits.find(([below]) => width < below)?.[1] ?? 100;
  const text = getStrLimit(title, limit);
  return (
    <div id="forObjTxt" className="wheel-result">
      <div id="cirDivTxtPWA" className="cirDivTxtPWA" style={{ fontSize: fontSize(text, width) }}>
        {text}
      </div>
    </div>
  );
}

export function getStrLimit(text: string, limit: number): string {
  return text.length > limit ? `${text.slice(0, limit)}...` : text;
}

/** Fills the disc: few letters are large, many still find room, and the longest word stays whole. */
function fontSize(text: string, width: number): number {
  const longestWord = Math.max(...text.split(/\s+/).map((word) => word.length), 1);
  const byArea = (0.72 * width) / Math.sqrt(text.length + 2);
  const byWord = (1.25 * width) / longestWord;
  return Math.max(11, Math.min(byArea, byWord, width * 0.22));
}

import { renameAllInExpression } from "#foundation/model/expressions/rename.ts";
import type { MotionStudy } from "#foundation/model/motion/motion-study.ts";
import { evaluateParameters } from "#foundation/model/parameters/evaluate.ts";
import { formatParameterNumber } from "#foundation/model/parameters/number-text.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";

/** Studies whose formulas hold the values of the parameters instead of their names. */
export function withParameterValues(
  studies: readonly MotionStudy[],
  parameters: readonly Parameter[],
): readonly MotionStudy[] {
  const evaluated = evaluateParameters(parameters);
  if (!evaluated.ok) return studies;
  const texts = new Map([...evaluated.values].map(([name, value]) => [name, `(${formatParameterNumber(value)})`]));
  // In these formulas it is the time, whatever parameters there are.
  texts.delete("t");
  return studies.map((study) => ({
    ...study,
    tracks: study.tracks.map((track) =>
      "expr" in track ? { ...track, expr: renameAllInExpression(track.expr, texts) } : track,
    ),
  }));
}

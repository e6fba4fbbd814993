/*
 * Lists the samples of a sweep as table rows: a mark for pass or fail, the value on each axis, and
 * a sentence on the result. The sentence comes from the first source that applies: the reason for
 * not being rebuilt, then the failing steps, then the checks that did not pass.
 */
import CircleCheck from "lucide-react/icons/circle-check";
import CircleX from "lucide-react/icons/circle-x";
import type { ReactNode } from "react";

import { withUnit } from "#interface/kit/fields/number-text.ts";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";

import type { SweepAxis } from "../sweep/plan-sweep.ts";
import type { SweepSample } from "../sweep/run-samples.ts";

/**
 * Also serves as the row's tooltip, which lists all the errors where the cell shows just the
 * first.
 */
const stepErrors = ({ errors }: SweepSample) => errors.map(({ featureName, message }) => `${featureName}: ${message}`);

function sweepOutcomeText(sample: SweepSample): string {
  const { outcome, reason = "The kernel failed", checks } = sample;
  // It begins with the name of a sketch that is in the way.
  if (outcome !== "rebuilt") return reason;
  // Three failing steps read as the first one followed by "(+2)".
  const [first, ...more] = stepErrors(sample);
  if (first !== undefined) return more.length > 0 ? `${first} (+${more.length})` : first;
  const unmet = (checks ?? []).filter(({ status }) => status !== "pass");
  // Checks that were not run count as none unmet; the joined text is then empty and falls back to
  // "Rebuilt".
  return unmet.map(({ name, message }) => (message ? `${name}: ${message}` : name)).join("; ") || "Rebuilt";
}

interface SampleTableProps {
  readonly axes: readonly SweepAxis[];
  readonly samples: readonly SweepSample[];
  /** The model has changed since, so the marks lose their colours. */
  readonly isStale: boolean;
}

export const SampleTable = ({ axes, samples, isStale }: SampleTableProps): ReactNode => (
  <table className={rightStackClasses.table}>
    <thead>
      <tr>
        <th aria-label="Result" />
        {axes.map(({ name }) => (
          <th key={name}>{name}</th>
        ))}
        <th>Result</th>
      </tr>
    </thead>
    <tbody>
      {samples.map((sample) => (
        <tr key={sample.index} title={stepErrors(sample).join("\n") || undefined}>
          <td>
            {sample.ok ? (
              <CircleCheck size={15} role="img" aria-label="Passed" data-state-tone={isStale ? "muted" : "success"} />
            ) : (
              <CircleX size={15} role="img" aria-label="Failed" data-state-tone={isStale ? "muted" : "error"} />
            )}
          </td>
          {axes.map(({ name, unit, nominal }) => {
            // Values and nominals were rounded alike in the plan, so strict equality finds the
            // nominal one, shown in bold.
            const value = sample.values[name] ?? nominal;
            const text = withUnit(value, unit === "deg" ? "°" : unit);
            return <td key={name}>{value === nominal ? <b>{text}</b> : text}</td>;
          })}
          <td>{sweepOutcomeText(sample)}</td>
        </tr>
      ))}
    </tbody>
  </table>
);

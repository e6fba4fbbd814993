/*
 * Shows a run of steps as one line that opens to the single steps. While closed, it still lists
 * the errors and the latest pictures below, so that neither is lost from view.
 */
import type { ReactNode } from "react";

import type { CommandRow } from "./prepare-rows.ts";
import { StepImages, StepLine, StepRow, type StepContext } from "./step-row.tsx";
import { stepStatus } from "./step-status.ts";

interface StepGroupProps extends StepContext {
  readonly steps: readonly CommandRow[];
}

const SHOWN_IMAGES = 4;

/** Steps that follow each other, as one line that says what the agent is doing now. */
export function StepGroup({ steps, ...context }: StepGroupProps): ReactNode {
  const { images, expanded, onToggle } = context;
  // Steps are added at the end of a run, so the first id stays and an open group remains open. The
  // prefix keeps the key apart from the step's own id.
  const key = `group:${steps[0]?.id}`;
  const isExpanded = expanded.has(key);
  const members = steps.map((step) => ({ id: step.id, status: stepStatus(step) }));
  // A running step decides text and mark even after a failure; once none runs, one failure marks
  // the whole group.
  const running = members.findLast(({ status }) => status.state === "running")?.status;
  const failed = members.filter(({ status }) => status.state === "failed");
  const last = members.at(-1)?.status;
  return (
    <div>
      <StepLine
        icon="other"
        text={`${steps.length} steps · ${(running ?? last)?.text}`}
        mark={running?.state ?? (failed.length > 0 ? "failed" : (last?.state ?? "done"))}
        expanded={isExpanded}
        onToggle={() => onToggle(key)}
      />
      {isExpanded ? (
        <div className="kor-chat-members">
          {steps.map((step) => (
            <StepRow key={step.id} step={step} {...context} />
          ))}
        </div>
      ) : (
        <div className="kor-chat-below">
          {failed.map(({ id, status }) => (
            <p key={id} className="ov-error-text">
              {status.text}: {status.state === "failed" && status.error}
            </p>
          ))}
          <StepImages images={steps.flatMap(({ id }) => images.get(id) ?? []).slice(-SHOWN_IMAGES)} />
        </div>
      )}
    </div>
  );
}

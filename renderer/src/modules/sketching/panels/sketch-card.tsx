/*
 * Shows the open sketch as a card over the view, with its name, status, running tool and options,
 * and below it a problem or a warning about projections. The stack takes the live sketch from the
 * session, and the stored feature and evaluation from the document store. It compares the two
 * before it trusts a projection status, then hands the remaining statuses to both the card and the
 * warning. Buttons act on the session store, whose changes come back through the subscriptions.
 */
import "./sketch-panels.css";
import X from "lucide-react/icons/x";
import { useRef, type ReactNode } from "react";

import type { ProjectionStatus } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { usePublishCardStackBottom } from "#interface/tool-card/card-stack-bottom.ts";
import { ToolCard } from "#interface/tool-card/tool-card.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { findSketchFeature } from "../session/open.ts";
import type { SessionProblem, SketchSession } from "../session/sketch-session.ts";
import { sketchSessionStore } from "../session/store.ts";
import { sketchPreferencesStore } from "../sketch-preferences-store.ts";
import { sketchToolKind, toolHasPendingInput } from "../tools/sketch-tools.ts";

import { preferenceRows } from "./preference-rows.ts";
import { selectionRows } from "./selection-rows.ts";
import { FULLY_CONSTRAINED, sketchStatusText } from "./sketch-status.ts";
import { textRows } from "./text-rows.ts";
import { useFontChoices } from "./use-font-choices.ts";
import { useHasPen, useSession } from "./use-session.ts";

/**
 * Kept as the getter and called at the moment of use, so that the handlers reach the current state
 * without a subscription.
 */
const actions = sketchSessionStore.getState;

/** Over the view: the state of the open sketch and its tool, and under it what went wrong. */
export function SketchCardStack(): ReactNode {
  // Each part is selected on its own, so that a change elsewhere in the session, such as the
  // preview of a drag, does not render the panels.
  const featureId = useSession((session) => session.featureId);
  const sketch = useSession((session) => session.sketch);
  const tool = useSession((session) => session.tool);
  const selection = useSession((session) => session.selection);
  const problem = useSession((session) => session.problem);
  const evaluated = useSelected(
    documentStore,
    ({ evaluation }) => findSketch(evaluation, featureId ?? "")?.projections,
  );
  // These are the projections as last written to the document; those in `sketch` may have been
  // changed since.
  const stored = useSelected(
    documentStore,
    ({ features }) => findSketchFeature(features, featureId ?? "")?.projections,
  );
  const stack = useRef<HTMLDivElement>(null);
  // A hook, so it has to come before the early return; its second argument tells whether a sketch
  // is open.
  usePublishCardStackBottom(stack, featureId !== undefined);
  // The parts are undefined while no session is open, and past this line they are known to be
  // there.
  if (!featureId || !sketch || !tool || !selection) return null;
  // The evaluation is that of the stored sketch. What was unlinked since may have left its id to a new projection.
  const statuses = evaluated?.filter(({ id }) => {
    // Example: j1 was stored with curves l5 to l8, was unlinked, and a new projection took the id
    // j1 with l9 to l12. As l9 is not among the stored curves, the old status is dropped. A
    // projection that merely lost some of its curves keeps its status.
    const curves = stored?.find((projection) => projection.id === id)?.entities;
    return sketch.projections?.some((own) => own.id === id && own.entities.every((curve) => curves?.includes(curve)));
  });
  const astray = statuses?.filter(({ status }) => status !== "ok");
  // A problem of the session takes the place of the projection warning, which returns once the
  // problem is gone.
  return (
    <div ref={stack} className="kor-sketch-cards" data-chrome="card">
      <SketchCard {...{ featureId, sketch, tool, selection, statuses }} />
      {problem ? <ProblemLine problem={problem} /> : <ProjectionWarning astray={astray ?? []} />}
    </div>
  );
}

interface SketchCardProps extends Pick<SketchSession, "featureId" | "sketch" | "tool" | "selection"> {
  readonly statuses: readonly ProjectionStatus[] | undefined;
}

function SketchCard({ featureId, sketch, tool, selection, statuses }: SketchCardProps): ReactNode {
  const name = useSelected(documentStore, ({ features }) => findSketchFeature(features, featureId)?.name);
  // `sketchStatusText` serves as the selector, so the card depends on the finished text and not on
  // each value behind it.
  const status = useSession(sketchStatusText);
  const notice = useSession((session) => session.notice);
  const preferences = useSelected(sketchPreferencesStore, (state) => state);
  const hasPen = useHasPen();
  // True only while the text tool has input pending. It decides both whether font choices are
  // asked for and whether the text rows appear; the hook itself still runs on each render.
  const isWriting = tool.kind === "text" && toolHasPendingInput(tool);
  const fonts = useFontChoices(isWriting);
  const kind = sketchToolKind(tool.kind);
  const { setToolOption: setOption, dispatch } = actions();
  // A notice takes the place of the tool's prompt and turns the hint into a warning. The rows run
  // from the tool's own options through the remembered ones to those of the text or the selection.
  return (
    <ToolCard
      cardId={`sketch:${tool.kind}`}
      card="sketch"
      chrome="sketch-card"
      ariaLabel="Sketch mode"
      title={kind.label}
      meta={
        <>
          <span className="ov-spacer" />
          <span className="ov-truncate">{name ?? "New sketch"}</span>
          <span data-sketch-status={status === FULLY_CONSTRAINED ? "done" : ""}>{status}</span>
        </>
      }
      about={kind.hint?.(tool)}
      hint={notice ? <span data-sketch-notice="">{notice}</span> : kind.prompt(tool, preferences)}
      hintTone={notice ? "warning" : undefined}
      options={[
        ...(kind.options?.(tool, { setOption, next: () => void dispatch({ type: "finish" }) }) ?? []),
        ...preferenceRows(tool.kind, preferences, hasPen),
        ...(isWriting ? textRows(tool, fonts) : []),
        ...(tool.kind === "select" ? selectionRows(sketch, selection, statuses) : []),
      ]}
    />
  );
}

/**
 * Only some problems carry an offer, such as adding a refused dimension as a reference; without
 * one the line can just be dismissed.
 */
const ProblemLine = ({ problem: { message, offer } }: { readonly problem: SessionProblem }): ReactNode => (
  <div className="ov-surface kor-sketch-warning" data-sketch-problem="">
    <Callout>
      {message}
      {offer && (
        <Button variant="primary" size="small" onClick={() => void actions().acceptOffer()}>
          {offer.label}
        </Button>
      )}
    </Callout>
    <IconButton icon={X} label="Dismiss" size="small" onClick={() => actions().dismissProblem()} />
  </div>
);

/**
 * Words the first astray projection and counts the rest, so three of them end in "(+2 more)".
 * Unlink applies to all of them, not just to the one described.
 */
function ProjectionWarning({ astray }: { readonly astray: readonly ProjectionStatus[] }): ReactNode {
  const [first] = astray;
  if (!first) return null;
  // For "frozen" the message is put in as the reason; for other statuses it is the whole text,
  // with a fallback when there is none.
  const text =
    first.status === "frozen"
      ? `Projected geometry lost its source (${first.message ?? "missing"}); it stays where it was.`
      : (first.message ?? "Projected geometry changed shape; project it again.");
  return (
    <div className="ov-surface kor-sketch-warning" role="status" data-sketch-projection-warning="">
      <Callout tone="warning">{astray.length > 1 ? `${text} (+${astray.length - 1} more)` : text}</Callout>
      <Button variant="quiet" size="small" onClick={() => void actions().unlinkProjection(astray.map(({ id }) => id))}>
        Unlink
      </Button>
    </div>
  );
}

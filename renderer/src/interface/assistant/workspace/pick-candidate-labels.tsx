/*
 * Puts a lettered button over the candidates of the agent's open question; a click answers with
 * the candidate's index. The place is found in steps: from the selection to its body, to a point
 * on or in that body, and through `host.project` to the view. Where a step finds nothing, the
 * candidate gets no button.
 */
import type { ReactNode } from "react";

import { vecMidpoint, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { keepToItself } from "#interface/kit/layers/overlay-layer.tsx";
import type { ViewportHost } from "#interface/ui-modules/page-overlays.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { assistantActions } from "../runtime/assistant-actions.ts";
import { assistantStore } from "../runtime/assistant-store.ts";
import { pickLetter } from "../runtime/picks/pick-request.ts";

import "./pick-candidate-labels.css";

/** The letters by which the user answers an agent's question. */
export function PickCandidateLabels({
  host,
}: {
  readonly host: Pick<ViewportHost, "project" | "visibleBodies">;
}): ReactNode {
  const pick = useSelected(assistantStore, (state) => state.pick);
  const bodies = useSelected(documentStore, ({ evaluation }) => evaluation.bodies);
  // Covers no open question as well as one without candidates. It has to stay below the hooks,
  // which must run at each render.
  if (!pick?.candidates?.length) return null;
  // Those that are shown may stand elsewhere than in the document.
  const shown = [...host.visibleBodies(), ...bodies];
  return (
    <div role="group" aria-label="Candidates in the view">
      {pick.candidates.map(({ selection, name, note = name }, index) => {
        const anchor = anchorOf(selection, shown);
        const place = anchor && host.project(anchor);
        // Taken from the index in the full list, so a candidate that can't be placed keeps its
        // letter and the others don't move up.
        const letter = pickLetter(index);
        return (
          place && (
            <button
              key={letter}
              type="button"
              className="ov-pick-candidate"
              aria-label={`${letter}: ${note}`}
              style={{ left: place[0], top: place[1] }}
              onPointerDown={keepToItself}
              onClick={() => assistantActions.respondPick(pick.id, { candidate: index })}
            >
              {letter}
            </button>
          )
        );
      })}
    </div>
  );
}

function anchorOf(selection: SelectionItem, bodies: readonly ResultBody[]): Vec3 | null {
  // `find` takes the first match, so a body from `visibleBodies` comes before the document's body
  // of the same id.
  const body = "bodyId" in selection ? bodies.find(({ id }) => id === selection.bodyId) : undefined;
  if (!body) return null;
  if (selection.kind === "face") return findFace(body, selection.faceKey, "exact")?.centroid ?? null;
  if (selection.kind === "edge") return findEdge(body, selection.edgeKey, "exact")?.midpoint ?? null;
  // What is neither a face nor an edge is marked halfway between the corners: (0, 0, 0) and (10,
  // 4, 2) give (5, 2, 1).
  return vecMidpoint(body.min, body.max);
}

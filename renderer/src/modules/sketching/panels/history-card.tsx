/*
 * Lets a closed sketch be changed from the History: the values and names of its dimensions and the
 * offset of its plane, with a button that opens it for the rest. While the session holds this same
 * feature the card shrinks to a hint. The state of projections is read from the evaluation,
 * everything else from the stored feature.
 */
import PencilLine from "lucide-react/icons/pencil-line";
import type { ReactNode } from "react";

import { countText } from "#foundation/basics/text/count-text.ts";
import type { ProjectionStatus } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { UnitValueField } from "#interface/kit/fields/unit-value-field.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import type { HistoryCardProps } from "#interface/ui-modules/history-cards.ts";

import { editSketch } from "../commands/start-sketch.ts";

import { StoredDimensionField } from "./stored-dimension-field.tsx";
import { useSession } from "./use-session.ts";

export function SketchHistoryCard({ feature, state, fullClassName }: HistoryCardProps<SketchFeature>): ReactNode {
  // The offset field appears only for a plane of kind "plane", and its commit spreads the stored
  // plane so that the other properties are kept.
  const { id, plane, entities, constraints, dimensions } = feature;
  // Finishing would write over whatever was changed here.
  if (useSession(({ featureId }) => featureId === id)) {
    return <p className={`${fullClassName} ov-hint`}>This sketch is open: change it in the view.</p>;
  }
  // A sketch that has no evaluated counterpart gives an empty list, and the projection line is
  // then left out.
  const projections = findSketch(state.evaluation, id)?.projections ?? [];
  // Points are entities too, but the button counts curves: a rectangle reads "4 curves", whatever
  // the number of its corner points.
  const curves = entities.filter(({ kind }) => kind !== "point");
  return (
    <>
      {projections.length > 0 && <ProjectionLine projections={projections} className={fullClassName} />}
      {dimensions.map((dimension) => (
        <StoredDimensionField
          key={dimension.id}
          feature={feature}
          dimension={dimension}
          parameters={state.parameters}
        />
      ))}
      {plane.kind === "plane" && (
        <UnitValueField
          label="Plane offset"
          unit="mm"
          value={plane.offset}
          onCommit={(offset) => state.editFeatureParams(id, { plane: { ...plane, offset } })}
        />
      )}
      <div className={fullClassName}>
        <Button size="small" icon={<PencilLine size={14} />} onClick={() => editSketch(id)}>
          Edit sketch ({countText(curves.length, "curve")}, {countText(constraints.length, "constraint")})
        </Button>
      </div>
    </>
  );
}

interface ProjectionLineProps {
  readonly projections: readonly ProjectionStatus[];
  readonly className: string;
}

function ProjectionLine({ projections, className }: ProjectionLineProps): ReactNode {
  // Any status other than "ok" counts here. With one such among three the callout says "1 of 3
  // sources missing"; with none, the plain line gives just the total.
  const missing = projections.filter(({ status }) => status !== "ok").length;
  return missing > 0 ? (
    <Callout>
      Projected geometry: {missing} of {countText(projections.length, "source")} missing — kept as it was
    </Callout>
  ) : (
    <p className={`${className} ov-hint`}>Projected geometry: {countText(projections.length, "linked source")}</p>
  );
}

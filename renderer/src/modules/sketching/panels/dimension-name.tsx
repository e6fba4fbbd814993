/*
 * Shows the name of a dimension as a button and replaces it with a text field while it is being
 * renamed. The typed name goes to `renameSketchDimensionById`, which answers with a refusal or
 * with nothing. A refusal is shown at the field and keeps it open; otherwise leaving the field
 * returns to the button.
 */
import Pencil from "lucide-react/icons/pencil";
import { useLayoutEffect, useRef, useState, type ReactNode } from "react";

import { sketchNameIdentifier } from "#foundation/model/parameters/sketch-dimension-names.ts";
import type { SketchDimension, SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { useTextEntry } from "#interface/kit/fields/text-entry.ts";

import { renameSketchDimensionById } from "../commands/closed-sketch-edits.ts";

export interface StoredDimension {
  readonly feature: SketchFeature;
  readonly dimension: SketchDimension;
}

/** The name by which formulas read a dimension, to be changed with a click, and its kind. */
export function DimensionName({ kind, ...stored }: StoredDimension & { readonly kind: string }): ReactNode {
  const [isEditing, setEditing] = useState(false);
  if (isEditing) return <NameField {...stored} onClose={() => setEditing(false)} />;
  const { name } = stored.dimension;
  // Without a usable identifier for the sketch the tooltip names no formula path. With Sketch1 and
  // d1 it would read Sketch1.d1.
  const sketch = sketchNameIdentifier(stored.feature.name);
  return (
    <span className="kor-dimension-name">
      <Button
        variant="quiet"
        size="small"
        icon={<Pencil size={12} />}
        aria-label={`Rename dimension ${name}`}
        title={sketch ? `Rename. Feature fields read this dimension as ${sketch}.${name}.` : "Rename this dimension"}
        onClick={() => setEditing(true)}
      >
        <span className="ov-truncate">{name}</span>
      </Button>
      <span className="ov-truncate" title={kind}>
        · {kind}
      </span>
    </span>
  );
}

/** Stays open with a name that was refused, so that it can be mended. */
function NameField({ feature, dimension, onClose }: StoredDimension & { readonly onClose: () => void }): ReactNode {
  const field = useRef<HTMLInputElement>(null);
  // The button that had the focus is gone once the field replaces it, so the field takes the focus
  // before the browser paints.
  useLayoutEffect(() => field.current?.focus(), []);
  // A ref and not state, because `onBlur` must see the outcome of a commit made in the same event,
  // before another render.
  const isRefused = useRef(false);
  const { input, problem } = useTextEntry({
    text: dimension.name,
    selectOnFocus: true,
    commit(typed) {
      const refusal = renameSketchDimensionById(feature.id, dimension.id, typed) ?? undefined;
      isRefused.current = refusal !== undefined;
      return refusal;
    },
    // Typing withdraws the refusal, and the next commit decides anew.
    onType: () => (isRefused.current = false),
    onRevert: onClose,
  });
  return (
    <TextField
      ref={field}
      aria-label={`New name of dimension ${dimension.name}`}
      problem={problem}
      {...input}
      onBlur={(event) => {
        // The input's own handler goes first, so that a commit it makes has set `isRefused` before
        // the check. The other way round, a refused name would close the field.
        input.onBlur(event);
        if (!isRefused.current) onClose();
      }}
    />
  );
}

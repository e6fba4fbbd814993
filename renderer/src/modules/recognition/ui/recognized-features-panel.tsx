/*
 * Lists what recognition found in a dock panel, one row per feature and one for all faces left
 * unrecognised. Rows send focus and on/off changes to the slice, and the changed session comes
 * back as new props. The colours come from a shared table, so a swatch can be matched to the faces
 * of its kind. Until there is a plan, the panel shows the session's status text instead of the
 * list.
 */
import X from "lucide-react/icons/x";
import { memo, useEffect, type ReactNode } from "react";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { setPanelCollapsed } from "#interface/kit/panels/panel-fold.tsx";

import type { RecognizedFeature, RecognizedParam } from "../finders/recognized-feature.ts";
import type { RecognitionPlan } from "../run-recognition.ts";
import { UNRECOGNIZED, type RecognitionSession } from "../session.ts";

import { RECOGNITION_FACE_COLOURS, UNRECOGNIZED_COLOUR } from "./face-colours.ts";
import { recognitionActions, statusText, useSession } from "./use-session.ts";

import "./recognized-features-panel.css";

const PANEL_ID = "recognizedFeatures";
/**
 * Matched by exact name: a parameter renamed where it is produced would show up in the row details
 * again.
 */
const HIDDEN_PARAMS = new Set(["Profile segments", "Section segments", "Direction", "Plane normal"]);

/**
 * Degrees follow the number directly, other units after a space, and without a unit the number
 * stands alone: "Angle 45°", "Depth 3 mm", "Count 4".
 */
const paramText = ({ name, value, unit }: RecognizedParam): string =>
  `${name} ${value}${unit === "deg" ? "°" : unit ? ` ${unit}` : ""}`;

/**
 * The order of the checks matters. Mirrors are information in both modes, and patterns depend on
 * the `patterns` option alone, so neither reaches the test of the mode. For the rest, "Kept" means
 * a feature with no step in a rebuild, and "Info" one without a handle.
 */
function roleWord({ kind, rebuild, handle }: RecognizedFeature, { mode, patterns }: RecognitionSession): string {
  if (kind === "mirror") return "Info";
  if (kind === "pattern") return patterns ? "One step" : "Info";
  if (mode === "rebuild") return rebuild ? "Step" : "Kept";
  return handle ? "Handle" : "Info";
}

/**
 * These are flat values so that the memo's shallow comparison works. Strings built anew on each
 * render still compare equal, and the colours are taken from module constants. A callback or a
 * feature's parameter list passed in here could make rows render again without a visible change.
 */
interface RowProps {
  readonly id: string;
  readonly label: string;
  readonly note?: string | undefined;
  readonly details: string;
  /**
   * Red, green and blue from 0 to 1; the swatch scales them to 0 to 255, so 0.5 becomes 128.
   * Without a colour the swatch gets no background style.
   */
  readonly colour: Vec3 | undefined;
  readonly roleText: string;
  /** Absent for what can't be switched off. */
  readonly isOn?: boolean | undefined;
  readonly isFocused: boolean;
}

/** Memoised, since the session changes with every row that the pointer crosses. */
const RecognizedFeatureRow = memo(function RecognizedFeatureRow(props: RowProps): ReactNode {
  // `isOn` has three states: undefined leaves out the checkbox, and only an explicit false marks
  // the row as off. That is why the attributes compare with false instead of negating it.
  // Attributes given undefined are left off the element.
  const { id, label, note, details, colour, roleText, isOn, isFocused } = props;
  const { focusRecognizedFeature, toggleRecognizedFeature } = recognitionActions();
  return (
    <li
      className={rightStackClasses.row}
      data-recognized={id}
      data-focused={isFocused || undefined}
      data-off={isOn === false || undefined}
      data-dimmed={isOn === false || undefined}
      onPointerEnter={() => focusRecognizedFeature(id)}
      onPointerLeave={() => focusRecognizedFeature(null)}
    >
      <span className="kor-recognized-check">
        {isOn !== undefined && (
          <Checkbox
            aria-label={`Use ${label}`}
            checked={isOn}
            onFocus={() => focusRecognizedFeature(id)}
            onChange={({ target }) => toggleRecognizedFeature(id, target.checked)}
          />
        )}
      </span>
      <span
        className="kor-recognized-swatch"
        style={colour && { background: `rgb(${colour.map((part) => Math.round(part * 255)).join(", ")})` }}
      />
      <span className={rightStackClasses.rowLines}>
        <Tooltip content={note} contents>
          <span>{label}</span>
        </Tooltip>
        <small>{details}</small>
      </span>
      <span className={rightStackClasses.rowDetail}>{roleText}</span>
    </li>
  );
});

function FeatureList({
  session,
  plan,
}: {
  readonly session: RecognitionSession;
  /**
   * Passed beside the session because `session.plan` may be null; the panel has already checked
   * it.
   */
  readonly plan: RecognitionPlan;
}): ReactNode {
  // `unrecognized` holds single faces, which share one row under the id `UNRECOGNIZED`. That id
  // takes part in focus like a feature id, but the row has no switch.
  const { features, unrecognized } = plan.recognition;
  return (
    <>
      {!plan.rebuild.ok && (
        <p className={rightStackClasses.empty} data-rebuild-reason="">
          No exact rebuild: {(plan.rebuild.reason ?? "not verified").replace(/\.$/u, "")}.
        </p>
      )}
      <ul className="kor-recognized" aria-label="Recognized features">
        {features.map((feature) => (
          <RecognizedFeatureRow
            key={feature.id}
            id={feature.id}
            label={feature.label}
            note={feature.note}
            details={feature.params
              .filter(({ name }) => !HIDDEN_PARAMS.has(name))
              .map(paramText)
              .join(" · ")}
            colour={RECOGNITION_FACE_COLOURS[feature.kind]}
            roleText={roleWord(feature, session)}
            isOn={feature.kind === "mirror" ? undefined : !session.excluded.includes(feature.id)}
            isFocused={session.focus === feature.id}
          />
        ))}
        {unrecognized.length > 0 && (
          <RecognizedFeatureRow
            id={UNRECOGNIZED}
            label="Imported geometry"
            details={countText(unrecognized.length, "face")}
            colour={UNRECOGNIZED_COLOUR}
            roleText="Kept"
            isFocused={session.focus === UNRECOGNIZED}
          />
        )}
      </ul>
    </>
  );
}

export function RecognizedFeaturesPanel(): ReactNode {
  const session = useSession();
  // Unfolds the panel on mount, in case it was left folded. The effect has to stand above the
  // early return, since hooks must run in the same order with and without a session.
  useEffect(() => setPanelCollapsed(PANEL_ID, false), []);
  if (!session) return null;
  return (
    <DockPanel
      panelId={PANEL_ID}
      title="Recognized Features"
      data-recognize-panel=""
      actions={
        <IconButton
          icon={X}
          label="Close Recognize Features"
          tip="Close (nothing changes)"
          onClick={() => recognitionActions().closeRecognition()}
        />
      }
    >
      <div className={rightStackClasses.body}>
        {session.plan ? (
          <FeatureList session={session} plan={session.plan} />
        ) : (
          <p className={rightStackClasses.empty}>{statusText(session)}</p>
        )}
      </div>
    </DockPanel>
  );
}

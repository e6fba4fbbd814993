/*
 * Shows the floating Measure panel: the current measurement on top, the pinned ones below. Both
 * come from useMeasurements, while buttons write to measureStore, documentStore or the
 * preferences, whose changes lead back to a new render. The panel holds no state of its own, so
 * the view and the panel can't disagree on what is pinned or whether points are being placed.
 */
import Copy from "lucide-react/icons/copy";
import Eye from "lucide-react/icons/eye";
import EyeOff from "lucide-react/icons/eye-off";
import PinOff from "lucide-react/icons/pin-off";
import X from "lucide-react/icons/x";
import { useSyncExternalStore, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { FloatingPanel } from "#interface/kit/panels/floating-panel.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { ReadoutSection } from "#interface/kit/panels/readout-row.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";
import { currentBodyTransforms, subscribeBodyTransforms } from "#view/extensions/body-transforms.ts";

import { measureStore } from "../measure-store.ts";
import type { Measurement } from "../measurement/measurement.ts";
import type { ShownMeasurements } from "../shown-measurements.ts";

import { copyToClipboard } from "./copy-to-clipboard.ts";
import { measurementSummary } from "./format-value.ts";
import { MeasurementCard } from "./measurement-card.tsx";
import { useMeasurements } from "./use-measurements.ts";

const SMALL = { variant: "quiet", size: "small" } as const;

/**
 * The unit is read at the moment of the click, so a copy follows the current preference. The
 * promise can be dropped because copyToClipboard reports failure itself.
 */
const copy = (measurement: Measurement): void =>
  void copyToClipboard(measurementSummary(measurement, preferencesStore.getState().units));

export function MeasurePanel(): ReactNode {
  const { current, pinned } = useMeasurements();
  const pointMode = useSelected(measureStore, (state) => state.pointMode);
  // Kept among the preferences, and written back there by onMoved once the panel is moved.
  const position = useSelected(preferencesStore, (preferences) => preferences.measurePanelPosition);
  // The snapshot is a boolean, so dragging a pose slider, which keeps supplying new transforms,
  // doesn't render the panel again for this; only a change between posed and at rest does.
  const isPosed = useSyncExternalStore(subscribeBodyTransforms, () => currentBodyTransforms() !== null);
  const { setPointMode, pin, setPins } = measureStore.getState();
  // Escape leaves point mode but keeps Measure on. The handler is active only in that mode, so
  // that at other times it doesn't use up the key.
  useEscapeHandler("tool", () => setPointMode(false), { active: pointMode });
  // A current measurement may have no values yet. Its card is shown all the same, but there is
  // nothing to pin or copy, so both buttons are disabled.
  const valued = current && current.measurement.values.length > 0 ? current : null;

  // The cross turns off the same measureEnabled that MeasureOverlay reads, so the graphics go as
  // well, and points can no longer be placed.
  const actions = (
    <>
      <Tooltip content={pointMode ? "Points: on — click geometry to place points" : "Measure between points"} contents>
        <Button {...SMALL} pressed={pointMode} onClick={() => setPointMode(!pointMode)}>
          Points
        </Button>
      </Tooltip>
      <IconButton icon={X} label="Turn Measure off" onClick={() => documentStore.getState().setMeasureEnabled(false)} />
    </>
  );
  return (
    <FloatingPanel
      title="Measure"
      actions={actions}
      position={position}
      onMoved={(place) => preferencesStore.getState().setPreference("measurePanelPosition", place)}
    >
      <ReadoutSection title="Current">
        <Button {...SMALL} disabled={!valued} onClick={() => valued && pin(valued.refs)}>
          Pin
        </Button>
        <Button
          {...SMALL}
          aria-label="Copy current measurement"
          disabled={!valued}
          onClick={() => valued && copy(valued.measurement)}
        >
          Copy
        </Button>
      </ReadoutSection>
      <div aria-live="polite">
        {current ? (
          <MeasurementCard {...current} />
        ) : (
          <p className={rightStackClasses.empty}>
            {pointMode ? "Click to place a point." : "Select something to measure."}
          </p>
        )}
      </div>
      {isPosed && (
        // Otherwise sliders of poses and exploded views would seem to do nothing.
        <p className={rightStackClasses.empty}>Parts stand at rest while Measure is on, not posed or exploded.</p>
      )}
      {pinned.length > 0 && (
        <ReadoutSection title="Pinned">
          <Button {...SMALL} onClick={() => setPins([])}>
            Clear all
          </Button>
        </ReadoutSection>
      )}
      {pinned.map((shown) => (
        <PinnedCard key={shown.pin.id} {...shown} />
      ))}
    </FloatingPanel>
  );
}

/**
 * A pinned measurement as a brief card with its own buttons. Hiding it in the view affects only
 * the overlay; the card stays until it is unpinned. Copying takes the whole measurement, including
 * the secondary values that the brief card leaves out.
 */
function PinnedCard({ pin, measurement }: ShownMeasurements["pinned"][number]): ReactNode {
  const { id, refs, showInViewport: isShown } = pin;
  const { toggleOverlay, unpin } = measureStore.getState();
  return (
    <MeasurementCard measurement={measurement} refs={refs} brief>
      <IconButton
        icon={isShown ? Eye : EyeOff}
        label={isShown ? "Hide in view" : "Show in view"}
        pressed={isShown}
        onClick={() => toggleOverlay(id)}
      />
      <IconButton icon={Copy} label="Copy measurement" tip="Copy" onClick={() => copy(measurement)} />
      <IconButton icon={PinOff} label="Unpin measurement" tip="Unpin" onClick={() => unpin(id)} />
    </MeasurementCard>
  );
}

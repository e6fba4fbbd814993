/*
 * Renders the DOM that lies over the 3D canvas, from the failure notice and module overlays to the
 * view cube, pivot dot, chips and chooser. Two stores of the session drive it: marks holds what
 * pointer input has put up, such as the box, press ring and pivot, and frames is a counter that
 * rises after each drawn picture. Components that depend on the camera subscribe to that counter,
 * because the pose is read straight from the session and React would not notice it changing. What
 * the user does here goes back as orders to the session or as changes to the document, interface
 * and preference stores.
 */
import type { ReactNode } from "react";

import { Callout } from "#interface/kit/status/callout.tsx";
import { uiStore } from "#interface/shell-ui/ui-store.ts";
import { listViewportDomOverlays } from "#interface/ui-modules/page-overlays.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";
import { chooseFilter } from "#view/input/box-selection.ts";
import type { SelectionBox } from "#view/input/view-marks.ts";
import { boxSelectionMode, SELECTION_FILTERS } from "#view/picking/window-select.ts";

import { HandleLabels } from "./labels/handle-labels.tsx";
import { BoxSelectChip } from "./picking/box-select-chip.tsx";
import { OverlapChooser } from "./picking/overlap-chooser.tsx";
import { SelectThroughChip } from "./picking/select-through-chip.tsx";
import { SnapHint } from "./picking/snap-hint.tsx";
import { ViewCube } from "./view-cube/view-cube.tsx";
import type { ViewSession } from "./view-session.ts";

interface LayerProps {
  readonly session: ViewSession;
}

/** What lies over the picture. */
export function ViewLayers({ session }: LayerProps): ReactNode {
  const selectThrough = useSelected(uiStore, (state) => state.selectThrough);
  const { box, pressRing, chooser } = useSelected(session.marks, (marks) => marks);
  // Marks are kept in page coordinates, while the ring is positioned inside the view. With the
  // view's corner at (200, 50), a press at (500, 300) puts the ring at (300, 250). The [0, 0] is
  // never seen, as the ring is rendered only when there is a press.
  const [ringX, ringY] = pressRing ? session.toView(pressRing) : [0, 0];
  return (
    <>
      {!session.picture.renderer && <NoGraphics />}
      <PageOverlays session={session} />
      <TurningCube session={session} />
      <PivotDot session={session} />
      <SnapHint session={session} />
      <HandleLabels session={session} />
      {selectThrough && <SelectThroughChip onTurnOff={() => uiStore.getState().setSelectThrough(false)} />}
      {box && <DrawnBox session={session} box={box} />}
      {pressRing && <div className="kor-press-ring" style={{ left: ringX, top: ringY }} />}
      {chooser && (
        <OverlapChooser
          x={chooser.place[0]}
          y={chooser.place[1]}
          candidates={chooser.candidates}
          onChoose={(candidate) => session.clicks.choose(candidate)}
          onHover={(candidate) => documentStore.getState().setHover(candidate?.item ?? null)}
          onClose={() => session.clicks.dismiss()}
        />
      )}
    </>
  );
}

/**
 * The renderer is made once, when the session starts, so this notice stays for the whole life of a
 * session that failed to get one.
 */
const NoGraphics = (): ReactNode => (
  <div className="kor-view-failure">
    <Callout>
      The model can’t be shown because WebGL 2 is not available. Turn on graphics acceleration in the browser, or update
      the graphics driver. Editing, saving and exporting still work.
    </Callout>
  </div>
);

/** Follows every picture, as the cube turns with the model. */
function TurningCube({ session }: LayerProps): ReactNode {
  // The count itself is not needed. Subscribing to it renders the cube again after each picture,
  // so that the pose read below is the current one.
  useSelected(session.frames, ({ count }) => count);
  const keepZUp = useSelected(preferencesStore, (preferences) => preferences.keepZUp);
  const projection = useSelected(preferencesStore, (preferences) => preferences.projection);
  return (
    <ViewCube
      pose={session.camera.pose}
      keepZUp={keepZUp}
      projection={projection}
      onEnter={() => session.clicks.endHover()}
      onView={(view) => documentStore.getState().requestCamera(view)}
      onDirection={(direction) => session.obey({ kind: "direction", direction })}
      onOrbit={(dx, dy) => {
        // Each call from the cube is a complete gesture, begun and ended here, so no orbit stays
        // open between two calls.
        session.camera.beginOrbit(null);
        session.camera.orbit(dx, dy);
        session.camera.endOrbit();
      }}
      onHome={() => session.obey({ kind: "home" })}
      onFit={() => session.obey({ kind: "fitAll" })}
      onRoll={(degrees) => session.obey({ kind: "roll", degrees })}
      onProjection={(mode) => preferencesStore.getState().setPreference("projection", mode)}
      onSaveView={() => uiStore.getState().saveCurrentView()}
    />
  );
}

/** What modules lay over the view; it follows every picture. */
function PageOverlays({ session }: LayerProps): ReactNode {
  // The tick goes on as a prop, so an overlay sees a changed value with each picture even though
  // its host stays the same object.
  const tick = useSelected(session.frames, ({ count }) => count);
  return listViewportDomOverlays().map(({ id, component: Overlay }) => <Overlay key={id} host={session} tick={tick} />);
}

/** What the model is being turned about. */
function PivotDot({ session }: LayerProps): ReactNode {
  useSelected(session.frames, ({ count }) => count);
  const pivot = useSelected(session.marks, (marks) => marks.pivot);
  // The pivot is a point of the model and has to be projected anew for each picture. There is no
  // place without a pivot, or when the projection gives none, as in a view without a size.
  const place = pivot && session.project(pivot.point);
  if (!place) return null;
  return (
    <div
      className="kor-pivot"
      data-pivot={pivot.point.map((part) => part.toFixed(3)).join()}
      data-pivot-rule={pivot.rule}
      style={{ left: place[0], top: place[1] }}
    />
  );
}

function DrawnBox({ session, box }: LayerProps & { readonly box: SelectionBox }): ReactNode {
  // The corners stay in the order they were drawn and are not sorted, so x0 may be greater than
  // x1. The mode is chosen from just these two x values, which is why swapping them here could
  // change what gets selected.
  const [[x0, y0], [x1, y1]] = [session.toView(box.from), session.toView(box.to)];
  return (
    <BoxSelectChip
      x0={x0}
      y0={y0}
      x1={x1}
      y1={y1}
      mode={boxSelectionMode(x0, x1)}
      filterLabel={SELECTION_FILTERS.find(({ id }) => id === box.filter)?.hint ?? ""}
      filters={SELECTION_FILTERS.map(({ id, key, label }) => ({ key, label, active: id === box.filter }))}
      hint={box.byTouch ? "Tap a filter with another finger" : "Tab cycles"}
      {...(box.byTouch && { onFilter: (index) => chooseFilter(session, SELECTION_FILTERS[index]) })}
    />
  );
}

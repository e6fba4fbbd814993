/*
 * Draws the section card and ties the wait for a face to the card's life. It follows the document
 * store and the face-pick store, hands both to the option builder, and shows the hint while a pick
 * is on. Escape or unmounting ends the pick.
 */
import { useEffect, useRef, type ReactNode } from "react";

import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { usePublishedMeasure } from "#interface/kit/panels/published-measure.ts";
import { ToolCard } from "#interface/tool-card/tool-card.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";
import { drawingPlaneNormal } from "#view/extensions/viewport-modes.ts";

import { sectionFacePickStore, setSectionFacePick } from "./face-pick.ts";
import { sectionPanelOptions } from "./section-options.ts";

/** Not from a dialog that lies over the view: that is to close first. */
function endFacePick({ target }: KeyboardEvent): boolean {
  // False leaves the key to the dialog; true says that Escape has been used up here.
  if (target instanceof Element && target.closest("[aria-modal]")) return false;
  setSectionFacePick(false);
  return true;
}

/** While Section View is on: where it cuts. */
export function SectionViewPanel(): ReactNode {
  const view = useSelected(documentStore, ({ viewState }) => viewState);
  // The selector ignores the document state and asks the viewport; the store serves as the signal
  // to ask again.
  const isSketching = useSelected(documentStore, () => drawingPlaneNormal() !== null);
  const isPicking = useSelected(sectionFacePickStore, ({ isOn }) => isOn);
  useEscapeHandler("tool", endFacePick, { active: isPicking });
  // Only the cleanup matters: once the card is gone, no hint would explain why a click picks a
  // face.
  useEffect(() => () => setSectionFacePick(false), []);
  const card = useRef<HTMLDivElement>(null);
  usePublishedMeasure(card, "--kor-section-h", "height");
  return (
    <ToolCard
      cardRef={card}
      cardId="section"
      layout="flow"
      chrome="section"
      ariaLabel="Section view"
      title="Section"
      about={
        view.sectionPlane
          ? `At ${view.sectionPlane.label}. Drag the plane or type an offset.`
          : "Drag the plane or its arcs, or type an offset."
      }
      hint={isPicking && "Click a planar face in the view."}
      options={sectionPanelOptions({ view, isPicking, isSketching })}
      closeLabel="Turn Section View off"
      onClose={() => documentStore.getState().setSectionEnabled(false)}
    />
  );
}

/*
 * Lists the things that lie under one click in a menu beside it, and reports which row is pointed
 * at and which is chosen. It keeps no state: the candidates come in as props, and hover, choice
 * and closing go back through the callbacks.
 */
import { useEffect, useEffectEvent, type ReactNode } from "react";

import { OverlayLayer } from "#interface/kit/layers/overlay-layer.tsx";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { Menu, MenuHeading } from "#interface/kit/menus/menu.tsx";
import type { CandidateRow } from "#view/picking/candidates.ts";
import { selectionKey } from "#view/picking/selection-key.ts";

import "./overlap-chooser.css";

interface OverlapChooserProps {
  /** Where the click was, in pixels of the page. */
  readonly x: number;
  readonly y: number;
  readonly candidates: readonly CandidateRow[];
  readonly onChoose: (candidate: CandidateRow) => void;
  /** Null when none is pointed at any more. */
  readonly onHover: (candidate: CandidateRow | null) => void;
  readonly onClose: () => void;
}

/**
 * Keeps the menu's corner clear of the pointer, to the right and below.
 */
const OFFSET_PX = 12;

/**
 * Paths for a 16 by 16 drawing. The record's type asks for an entry for each kind of candidate, so
 * a new kind doesn't compile without one.
 */
const ICONS: Readonly<Record<CandidateRow["kind"], string>> = {
  face: "M2 5l6-3 6 3v6l-6 3-6-3z M2 5l6 3 6-3 M8 8v6",
  edge: "M3 13 13 3",
  sketchProfile: "M3 3h10v10H3z",
};

/** Asks which of several things under the pointer was meant. */
export function OverlapChooser({ x, y, candidates, onChoose, onHover, onClose }: OverlapChooserProps): ReactNode {
  const endHover = useEffectEvent(() => onHover(null));
  // A row that vanishes with the menu may send no leave event, so unmounting ends the hover. The
  // effect event calls the latest onHover, though the effect is set up once.
  useEffect(() => () => endHover(), []);
  // Focus reports a row just as the pointer does, so moving by keyboard points at things too. An
  // occluded candidate has "behind" after its owner, which tells apart rows that otherwise read
  // the same.
  return (
    <OverlayLayer>
      <Menu
        style={{ left: x + OFFSET_PX, top: y + OFFSET_PX }}
        className="kor-candidates"
        ariaLabel="Overlapping items"
        onClose={onClose}
      >
        <MenuHeading>Select from overlapping items</MenuHeading>
        {candidates.map((candidate) => (
          <MenuItem
            key={selectionKey(candidate.item)}
            icon={
              <svg width="16" height="16" fill="none" stroke="currentColor" aria-hidden>
                <path d={ICONS[candidate.kind]} />
              </svg>
            }
            onPointerEnter={() => onHover(candidate)}
            onPointerLeave={() => onHover(null)}
            onFocus={() => onHover(candidate)}
            onSelect={() => onChoose(candidate)}
          >
            {candidate.label}
            <small className="ov-truncate">
              {candidate.occluded ? `${candidate.owner} · behind` : candidate.owner}
            </small>
          </MenuItem>
        ))}
      </Menu>
    </OverlayLayer>
  );
}

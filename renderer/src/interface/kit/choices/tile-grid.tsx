/*
 * Lays out picture buttons in a grid and keeps no state, so what a click means is up to the
 * caller. The grid sets its class after the spread, which replaces a `className` passed to it.
 */
import type { ComponentProps, CSSProperties, ReactNode } from "react";

import { Tooltip } from "../layers/tooltip.tsx";

import "./tile-grid.css";

/** Things that are chosen by sight, side by side. */
export const TileGrid = (grid: ComponentProps<"div">): ReactNode => <div {...grid} className="kor-tiles" />;

interface TileProps extends Pick<ComponentProps<"button">, "aria-label" | "onClick"> {
  /** How its ball is painted. */
  readonly ball: CSSProperties;
  readonly name: string;
  readonly tip: string;
}

/**
 * An `aria-label` given here is spoken instead of the visible name.
 */
export const Tile = ({ ball, name, tip, ...button }: TileProps): ReactNode => (
  <Tooltip content={tip} contents>
    <button type="button" className="kor-tile" {...button}>
      <span className="kor-tile-ball" style={ball} />
      <span>{name}</span>
    </button>
  </Tooltip>
);

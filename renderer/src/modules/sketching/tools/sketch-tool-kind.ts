import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import type { PlacedPoint, SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import type { TextAlign } from "#foundation/sketch-edit/text-layout.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";

import type { SketchPreferences } from "../sketch-preferences-store.ts";
import type { SnapAnchor } from "../snapping/sketch-snap.ts";

import type { SketchHit, SketchToolEvent, ToolSnap } from "./sketch-tool-event.ts";
import type { SketchToolPreview } from "./sketch-tool-preview.ts";

export interface ToolSettings {
  /** New curves are construction geometry. */
  readonly construction: boolean;
  readonly circleDimension: SketchPreferences["circleDimension"];
  /** Lines that are drawn level or upright stay so. */
  readonly autoConstrain?: boolean;
  /** Whether a line may run the other way: no step of the document depends on it. */
  readonly mayTurn?: (lineId: string) => boolean;
  /** Whether an edge of the part that is drawn on runs along the way from a to b. */
  readonly hasEdgeAlong?: (a: Vec2, b: Vec2) => boolean;
}

/** The answer to one input. One that doesn't fit gives the very same tool and nothing else. */
export interface ToolStep<State> {
  readonly tool: State;
  readonly edit?: SketchEdit | undefined;
  readonly notice?: string;
  /** The dimension whose value is to be typed next. */
  readonly editDimensionId?: string;
}

/** Each tool takes the fields that it knows, where they are in range. */
export interface SketchToolOption {
  readonly mode?: string;
  readonly sides?: number;
  readonly inscribed?: boolean;
  readonly count?: number;
  readonly count2?: number;
  readonly directions?: number;
  readonly angle?: number;
  readonly text?: string;
  readonly height?: number;
  readonly font?: string;
  readonly align?: TextAlign;
  readonly anchor?: PlacedPoint;
}

/** What the rows of a tool's card can do. */
export interface ToolCardActions {
  readonly setOption: (option: SketchToolOption) => void;
  /** As Enter does. */
  readonly next: () => void;
}

interface ToolCommand {
  readonly id: string;
  /** Where the tool's own label would be mistaken for a modelling tool. */
  readonly label?: string;
  readonly shortcut: string;
  readonly keywords: readonly string[];
  /** It draws, and so also starts a sketch. */
  readonly draws?: true;
}

/** All that makes a kind of tool. Its state is a plain record that every step replaces. */
export interface SketchToolKind<State> {
  readonly label: string;
  readonly command?: ToolCommand;
  /** In the tools column: among the shapes, behind "More shapes", or among the changes. */
  readonly place: "shapes" | "more" | "changes";
  /** What is selected is what the tool works on, if it works on geometry that is there. */
  start(selection: readonly string[]): State;
  /** The options that survive choosing the tool again. */
  readonly kept?: (tool: State) => Partial<State>;
  /** In the middle of a gesture, typed digits and Enter belong to the tool. */
  readonly hasPendingInput?: (tool: State) => boolean;
  readonly step?: (sketch: Sketch, tool: State, event: SketchToolEvent, settings: ToolSettings) => ToolStep<State>;
  /** Its clicks can pick the origin, which is no item otherwise. */
  readonly picksOrigin?: true;
  /** A click beside a point means the curve there. */
  readonly picksOnlyCurves?: true;
  /** Where guides and the rubber band start. */
  readonly anchor?: (sketch: Sketch, tool: State) => SnapAnchor | undefined;
  readonly preview?: (
    sketch: Sketch,
    tool: State,
    pointer: { readonly snap: ToolSnap; readonly hover: SketchHit | null },
    settings: ToolSettings,
  ) => Partial<SketchToolPreview>;
  readonly withOption?: (tool: State, option: SketchToolOption) => State;
  readonly options?: (tool: State, actions: ToolCardActions) => readonly ToolOption[];
  /** What it expects next. */
  prompt(tool: State, settings: Pick<ToolSettings, "circleDimension">): string;
  /** What holds throughout. */
  readonly hint?: (tool: State) => string | undefined;
  /** Its options in a word or two. */
  readonly summary?: (tool: State) => string;
}

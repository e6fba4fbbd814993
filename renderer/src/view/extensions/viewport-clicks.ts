import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";

import { extensionRegistry } from "./extension-registry.ts";

export interface ViewportClickContext {
  readonly state: DocumentState;
  readonly pick: PickTarget | null;
  /** What the click would select. */
  readonly item: SelectionItem | null;
  readonly isDouble: boolean;
  readonly touch: boolean;
  readonly additive: boolean;
  /** In logical pixels of the view. */
  readonly hostPoint: Vec2;
  ray(): Ray | null;
  project(point: Vec3): Vec2 | null;
  visibleBodies(): readonly ResultBody[];
  /** Where the pointer meets the model. */
  surfacePoint(): Vec3 | null;
}

/** Takes clicks before they select anything. */
export interface ViewportClick {
  readonly id: string;
  readonly order: number;
  /** Also asked while a tool runs. */
  readonly duringTool?: boolean;
  /** True when the click is taken. */
  click(context: ViewportClickContext): boolean;
}

const clicks = extensionRegistry<ViewportClick>("Viewport click handler");

export const registerViewportClick = clicks.register;

export const dispatchViewportClick = (context: ViewportClickContext): boolean =>
  clicks.all().some((handler) => handler.click(context));

export const dispatchViewportClickDuringTool = (context: ViewportClickContext): boolean =>
  clicks.all().some((handler) => handler.duringTool === true && handler.click(context));

import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { AnnotationKind } from "#foundation/viewing/annotations/anchor.ts";
import type { RenderProjection, RenderView } from "#foundation/viewing/camera/render-camera.ts";
import type { RenderBackground } from "#foundation/viewing/raster/colours.ts";
import type { RenderMode } from "#foundation/viewing/raster/software-render-input.ts";

export interface ViewOptions {
  readonly view: RenderView;
  readonly projection: RenderProjection;
  readonly width: number;
  readonly height: number;
  /** The share of the picture that stays free on each side. */
  readonly margin: number;
  /** What to frame instead of all that is drawn. */
  readonly focus: Bounds | null;
  readonly mode: RenderMode;
  readonly background: RenderBackground;
  readonly axes: boolean;
  readonly annotate: { readonly kind: AnnotationKind; readonly limit: number } | null;
}

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { SelectionItem, SelectionItemOf } from "#foundation/model/selection/selection-item.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";

/** What a draft tool is handed for a click; a selection item becomes one without point and ray. */
export type DraftPick = Picked & { readonly ray?: Ray };

type Picked =
  | (SelectionItemOf<"face"> & { readonly point?: Vec3 })
  | SelectionItemOf<"body" | "edge" | "sketchProfile" | "datum" | "worldAxis">
  | { readonly kind: "sketchLine"; readonly featureId: string; readonly entityId: string }
  | (SelectionItemOf<"mesh"> & { readonly ray: Ray })
  /** A reference image. */
  | { readonly kind: "image"; readonly featureId: string };

/** The selected item as a pick; null for what tools take no reference to. */
export function pickToReference(item: SelectionItem): DraftPick | null {
  switch (item.kind) {
    case "feature":
    case "mesh":
      return null;
    case "sketchCurve":
      return { kind: "sketchLine", featureId: item.featureId, entityId: item.entityId };
    case "body":
    case "face":
    case "edge":
    case "sketchProfile":
    case "datum":
    case "worldAxis":
      return item;
  }
}

import type { FeatureKindDefinition } from "../document/feature-kinds.ts";

import { componentInstanceKind } from "./assembly/component-instance.ts";
import { decalKind } from "./canvas/decal.ts";
import { referenceImageKind } from "./canvas/reference-image.ts";
import { constructionAxisKind } from "./construction/construction-axis.ts";
import { constructionPlaneKind } from "./construction/construction-plane.ts";
import { deleteFaceKind } from "./direct-edit/delete-face.ts";
import { moveEdgeKind } from "./direct-edit/move-edge.ts";
import { moveFaceKind } from "./direct-edit/move-face.ts";
import { offsetFaceKind } from "./direct-edit/offset-face.ts";
import { replaceFaceKind } from "./direct-edit/replace-face.ts";
import { setAppearanceKind } from "./document/appearance.ts";
import { chamferKind, filletKind } from "./document/blends.ts";
import { booleanKind, moveKind } from "./document/boolean-and-move.ts";
import { extrudeKind } from "./document/extrude.ts";
import { importStepKind, meshSolidKind } from "./document/imports.ts";
import { shellKind } from "./document/shell.ts";
import { sketchKind } from "./document/sketch.ts";
import { MAKER_KINDS } from "./maker/maker-kinds.ts";
import { alignKind } from "./modeling/align.ts";
import { draftKind } from "./modeling/draft.ts";
import { embossKind } from "./modeling/emboss.ts";
import { holeKind } from "./modeling/hole.ts";
import { loftKind } from "./modeling/loft.ts";
import { mirrorKind } from "./modeling/mirror.ts";
import { patternKind } from "./modeling/pattern.ts";
import { primitiveKind } from "./modeling/primitive.ts";
import { projectEdgesKind } from "./modeling/project-edges.ts";
import { revolveKind } from "./modeling/revolve.ts";
import { ribKind } from "./modeling/rib.ts";
import { rotateAxisKind } from "./modeling/rotate-axis.ts";
import { scaleKind } from "./modeling/scale.ts";
import { splitKind } from "./modeling/split.ts";
import { sweepKind } from "./modeling/sweep.ts";
import { thickenKind } from "./modeling/thicken.ts";
import { transformKind } from "./modeling/transform.ts";
import { translateKind } from "./modeling/translate.ts";
import { replaceBodyKind } from "./recognition/replace-body.ts";

/** Every kind of History step, module by module; a new kind is a new file and one line here. */
export const ALL_FEATURE_KINDS: readonly FeatureKindDefinition[] = [
  extrudeKind,
  filletKind,
  chamferKind,
  shellKind,
  booleanKind,
  moveKind,
  setAppearanceKind,
  importStepKind,
  meshSolidKind,
  sketchKind,

  // modeling: shapes from profiles
  revolveKind,
  sweepKind,
  loftKind,

  // modeling: whole bodies
  mirrorKind,
  patternKind,
  splitKind,
  transformKind,
  rotateAxisKind,
  alignKind,

  // modeling: details
  holeKind,
  embossKind,
  ribKind,
  thickenKind,

  // modeling: sizes and places
  draftKind,
  scaleKind,
  translateKind,
  primitiveKind,
  projectEdgesKind,

  // construction
  constructionPlaneKind,
  constructionAxisKind,

  // canvas
  referenceImageKind,
  decalKind,

  // direct-edit
  offsetFaceKind,
  deleteFaceKind,
  moveEdgeKind,
  moveFaceKind,
  replaceFaceKind,

  // maker
  ...MAKER_KINDS,

  // assembly
  componentInstanceKind,

  // recognition
  replaceBodyKind,
];

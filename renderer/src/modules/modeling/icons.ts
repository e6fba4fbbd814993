// One import for each icon: the development server would load all the thousands in the index of the package.
import AlignStartVertical from "lucide-react/icons/align-start-vertical";
import Box from "lucide-react/icons/box";
import BrickWall from "lucide-react/icons/brick-wall";
import Cone from "lucide-react/icons/cone";
import Cylinder from "lucide-react/icons/cylinder";
import Globe from "lucide-react/icons/globe";
import Hole from "lucide-react/icons/hole";
import Layers from "lucide-react/icons/layers-2";
import LayersArrowDown from "lucide-react/icons/layers-arrow-down";
import LayoutGrid from "lucide-react/icons/layout-grid";
import Move from "lucide-react/icons/move";
import Move3d from "lucide-react/icons/move-3d";
import Orbit from "lucide-react/icons/orbit";
import Radius from "lucide-react/icons/radius";
import Rotate3d from "lucide-react/icons/rotate-3d";
import Scaling from "lucide-react/icons/scaling";
import ScissorsLineDashed from "lucide-react/icons/scissors-line-dashed";
import Shapes from "lucide-react/icons/shapes";
import Spline from "lucide-react/icons/spline";
import Squircle from "lucide-react/icons/squircle";
import SquircleDashed from "lucide-react/icons/squircle-dashed";
import Stamp from "lucide-react/icons/stamp";
import Torus from "lucide-react/icons/torus";
import TriangleRight from "lucide-react/icons/triangle-right";
import MirroredTriangles from "lucide-react/icons/triangles-centerline-dashed-vertical";
import UnfoldVertical from "lucide-react/icons/unfold-vertical";

import type { Icons } from "#interface/ui-modules/icons.ts";

/**
 * The icon of each kind of step, and the source that the command table below borrows from.
 * `satisfies` checks the entries against Icons but keeps the exact keys, so a misspelt
 * FEATURE_ICONS key in the table below fails to compile; an annotation as Icons would give up
 * those keys. No command borrows `transform` or `primitive`: the commands that add a primitive
 * each show the icon of their own shape instead.
 */
export const FEATURE_ICONS = {
  revolve: Orbit,
  sweep: Spline,
  loft: Layers,
  mirror: MirroredTriangles,
  pattern: LayoutGrid,
  split: ScissorsLineDashed,
  transform: Move3d,
  rotateAxis: Rotate3d,
  align: AlignStartVertical,
  hole: Hole,
  emboss: Stamp,
  draft: TriangleRight,
  rib: BrickWall,
  thicken: UnfoldVertical,
  scale: Scaling,
  translate: Move,
  primitive: Shapes,
  projectEdges: LayersArrowDown,
} satisfies Icons;

/**
 * Keyed by command id, not by kind of step. The prefix differs between commands, as in
 * "tools.loft" and "transform.mirror", so a key can't be worked out from the kind and has to be
 * written out here. A command that borrows from FEATURE_ICONS follows a change of icon there,
 * which keeps the two alike. The three fillet commands and the five that add a shape have no entry
 * of their own in that table, and so name their icons directly.
 */
export const COMMAND_ICONS: Icons = {
  "tools.revolve": FEATURE_ICONS.revolve,
  "tools.sweep": FEATURE_ICONS.sweep,
  "tools.loft": FEATURE_ICONS.loft,
  "transform.mirror": FEATURE_ICONS.mirror,
  "transform.pattern": FEATURE_ICONS.pattern,
  "tools.split": FEATURE_ICONS.split,
  "transform.rotateAxis": FEATURE_ICONS.rotateAxis,
  "transform.align": FEATURE_ICONS.align,
  "tools.hole": FEATURE_ICONS.hole,
  "tools.emboss": FEATURE_ICONS.emboss,
  "tools.projectEdges": FEATURE_ICONS.projectEdges,
  "tools.draft": FEATURE_ICONS.draft,
  "tools.rib": FEATURE_ICONS.rib,
  "tools.thicken": FEATURE_ICONS.thicken,
  "tools.filletFaceEdges": Squircle,
  "tools.filletConcave": SquircleDashed,
  "tools.filletConvex": Radius,
  "transform.scale": FEATURE_ICONS.scale,
  "transform.translate": FEATURE_ICONS.translate,
  "add.box": Box,
  "add.cylinder": Cylinder,
  "add.sphere": Globe,
  "add.cone": Cone,
  "add.torus": Torus,
};

/*
 * Assigns icons to the plane and axis features and to the construction commands, as two tables
 * that the interface module passes on. Both are looked up by plain strings, so a key has to match
 * its feature kind or command id exactly.
 */
import Angle from "lucide-react/icons/angle";
import Axis from "lucide-react/icons/axis-3d";
import Cylinder from "lucide-react/icons/cylinder";
import Hole from "lucide-react/icons/hole";
import Layers from "lucide-react/icons/layers-2";
import Diagonal from "lucide-react/icons/move-diagonal";
import Pyramid from "lucide-react/icons/pyramid";
import Slice from "lucide-react/icons/slice";
import Centreline from "lucide-react/icons/square-centerline-dashed-horizontal";
import Plane from "lucide-react/icons/square-dashed";
import Tangent from "lucide-react/icons/tangent";
import Triangle from "lucide-react/icons/triangle-dashed";
import Waypoints from "lucide-react/icons/waypoints";

import type { Icons } from "#interface/ui-modules/icons.ts";

/**
 * The keys are the kinds that the history cards are registered for.
 */
export const FEATURE_ICONS: Icons = { constructionPlane: Plane, constructionAxis: Axis };

/**
 * The axis icon appears here as well, for the axis where two planes meet.
 */
export const COMMAND_ICONS: Icons = {
  "construct.planeOffset": Layers,
  "construct.planeAngle": Angle,
  "construct.planeThreePoints": Triangle,
  "construct.midplane": Centreline,
  "construct.planeTangent": Tangent,
  "construct.planeMeshFacet": Pyramid,
  "construct.axisMeshCylinder": Hole,
  "construct.axisEdge": Diagonal,
  "construct.axisTwoPoints": Waypoints,
  "construct.axisCylinder": Cylinder,
  "construct.axisPlanes": Axis,
  "construct.sectionAtPlane": Slice,
};

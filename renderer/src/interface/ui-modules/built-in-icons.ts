/*
 * Decides which icon stands for a command, a command group or a kind of feature. Fixed tables
 * cover the built-in ids and kinds, and the lookups try these first, then the icons that modules
 * have registered, and last a general fallback, so a caller gets an icon even for an id or kind
 * that nobody knows. The tables are built once, when the module loads, while the registered icons
 * are looked up anew on each call. An icon registered later is therefore found by the next lookup,
 * but nothing here makes a drawn component render again.
 */
import ArrowDownToLine from "lucide-react/icons/arrow-down-to-line";
import ArrowUpFromLine from "lucide-react/icons/arrow-up-from-line";
import Axis3d from "lucide-react/icons/axis-3d";
import Box from "lucide-react/icons/box";
import Boxes from "lucide-react/icons/boxes";
import Check from "lucide-react/icons/check";
import Circle from "lucide-react/icons/circle";
import CircleDashed from "lucide-react/icons/circle-dashed";
import Compass from "lucide-react/icons/compass";
import Copy from "lucide-react/icons/copy";
import Ellipse from "lucide-react/icons/ellipse";
import Eraser from "lucide-react/icons/eraser";
import ExternalLink from "lucide-react/icons/external-link";
import Eye from "lucide-react/icons/eye";
import EyeOff from "lucide-react/icons/eye-off";
import File from "lucide-react/icons/file";
import FileInput from "lucide-react/icons/file-input";
import FileOutput from "lucide-react/icons/file-output";
import FilePlus from "lucide-react/icons/file-plus";
import Focus from "lucide-react/icons/focus";
import FolderOpen from "lucide-react/icons/folder-open";
import Hexagon from "lucide-react/icons/hexagon";
import LayersArrowDown from "lucide-react/icons/layers-arrow-down";
import LayoutGrid from "lucide-react/icons/layout-grid";
import Maximize from "lucide-react/icons/maximize";
import Monitor from "lucide-react/icons/monitor";
import Move3d from "lucide-react/icons/move-3d";
import Octagon from "lucide-react/icons/octagon";
import Orbit from "lucide-react/icons/orbit";
import PackageOpen from "lucide-react/icons/package-open";
import Palette from "lucide-react/icons/palette";
import PanelBottom from "lucide-react/icons/panel-bottom";
import PanelLeft from "lucide-react/icons/panel-left";
import PanelRight from "lucide-react/icons/panel-right";
import PanelTop from "lucide-react/icons/panel-top";
import Parentheses from "lucide-react/icons/parentheses";
import Pencil from "lucide-react/icons/pencil";
import PencilLine from "lucide-react/icons/pencil-line";
import PencilRuler from "lucide-react/icons/pencil-ruler";
import Pill from "lucide-react/icons/pill";
import Printer from "lucide-react/icons/printer";
import Redo2 from "lucide-react/icons/redo-2";
import Ruler from "lucide-react/icons/ruler";
import RulerDimensionLine from "lucide-react/icons/ruler-dimension-line";
import Save from "lucide-react/icons/save";
import Scissors from "lucide-react/icons/scissors";
import Settings2 from "lucide-react/icons/settings-2";
import Slash from "lucide-react/icons/slash";
import Slice from "lucide-react/icons/slice";
import Spline from "lucide-react/icons/spline";
import Square from "lucide-react/icons/square";
import SquareDashed from "lucide-react/icons/square-dashed";
import SquareDashedMousePointer from "lucide-react/icons/square-dashed-mouse-pointer";
import SquarePlus from "lucide-react/icons/square-plus";
import SquareRoundCorner from "lucide-react/icons/square-round-corner";
import SquareSquare from "lucide-react/icons/square-square";
import SquareStack from "lucide-react/icons/square-stack";
import SquaresIntersect from "lucide-react/icons/squares-intersect";
import SquaresSubtract from "lucide-react/icons/squares-subtract";
import SquaresUnite from "lucide-react/icons/squares-unite";
import Tangent from "lucide-react/icons/tangent";
import TextCursor from "lucide-react/icons/text-cursor";
import ToggleLeft from "lucide-react/icons/toggle-left";
import Trash from "lucide-react/icons/trash";
import MirroredTriangles from "lucide-react/icons/triangles-centerline-dashed-vertical";
import Type from "lucide-react/icons/type";
import Undo2 from "lucide-react/icons/undo-2";
import Unlink from "lucide-react/icons/unlink";
import Wrench from "lucide-react/icons/wrench";

import { constraintPalette } from "#foundation/sketch-edit/constraint-palette.ts";
import type { Command, CommandGroup } from "#store/commands/command.ts";

import { letterIcon, PLANE_ICONS } from "./drawn-icons.tsx";
import { registeredCommandIcon, registeredFeatureIcon, type Icon, type Icons } from "./icons.ts";

/**
 * Keyed by the `CommandGroup` type, so adding a group without an icon fails type checking. That
 * completeness is what lets `commandIcon` end with this table and promise an icon without a
 * further default.
 */
export const GROUP_ICONS: Readonly<Record<CommandGroup, Icon>> = {
  sketch: PencilRuler,
  add: SquarePlus,
  transform: Move3d,
  tools: Wrench,
  construct: Axis3d,
  modes: ToggleLeft,
  edit: Pencil,
  view: Eye,
  display: Monitor,
  file: File,
};

/**
 * Keys are full command ids and must match them exactly, since a misspelt one raises no error: the
 * command just falls through to a registered icon or its group's. The constraint commands are
 * spread in from the palette, so a new entry there gets its icon without a change here; one of
 * kind "equal" with the glyph "=" would yield "sketch.constrain.equal" drawn as that character.
 * Their components are created here once and not during rendering, because React remounts an
 * element whose component type is new on each render.
 */
const COMMAND_ICONS: Icons = {
  "sketch.new": PencilRuler,
  "sketch.newXY": PLANE_ICONS.XY,
  "sketch.newXZ": PLANE_ICONS.XZ,
  "sketch.newYZ": PLANE_ICONS.YZ,
  "sketch.edit": PencilLine,
  "sketch.finish": Check,
  "sketch.line": Slash,
  "sketch.arc": Spline,
  "sketch.circle": Circle,
  "sketch.rectangle": Square,
  "sketch.polygon": Hexagon,
  "sketch.trim": Scissors,
  "sketch.offset": Copy,
  "sketch.dimension": RulerDimensionLine,
  "sketch.construction": SquareDashed,
  "sketch.deleteSelection": Trash,
  "sketch.spline": Tangent,
  "sketch.slot": Pill,
  "sketch.ellipse": Ellipse,
  "sketch.text": Type,
  "sketch.fillet": SquareRoundCorner,
  "sketch.mirror": MirroredTriangles,
  "sketch.pattern": LayoutGrid,
  "sketch.project": LayersArrowDown,
  "sketch.toggleReference": Parentheses,
  "sketch.editText": TextCursor,
  "sketch.deleteCurves": Eraser,
  "sketch.curvesConstruction": CircleDashed,
  "sketch.offsetEdges": SquareSquare,
  "sketch.disconnect": Unlink,
  ...Object.fromEntries(constraintPalette.map(({ kind, glyph }) => [`sketch.constrain.${kind}`, letterIcon(glyph)])),
  "tools.extrude": ArrowUpFromLine,
  "tools.filletChamfer": SquareRoundCorner,
  "tools.chamfer": Octagon,
  "tools.shell": PackageOpen,
  "tools.revolve": Orbit,
  "tools.union": SquaresUnite,
  "tools.subtract": SquaresSubtract,
  "tools.intersect": SquaresIntersect,
  "tools.meshToSolid": Boxes,
  "transform.moveRotate": Move3d,
  "transform.delete": Trash,
  "view.front": Square,
  "view.back": SquareStack,
  "view.top": PanelTop,
  "view.bottom": PanelBottom,
  "view.right": PanelRight,
  "view.left": PanelLeft,
  "view.iso": Box,
  "view.zoomToFit": Maximize,
  "modes.section": Slice,
  "modes.isolate": Focus,
  "modes.measure": Ruler,
  "modes.print": Printer,
  "edit.undo": Undo2,
  "edit.redo": Redo2,
  "edit.hide": EyeOff,
  "edit.showAll": Eye,
  "edit.selectAllBodies": SquareDashedMousePointer,
  "edit.bodyColour": Palette,
  "file.new": FilePlus,
  "file.open": FolderOpen,
  "file.save": Save,
  "file.import": FileInput,
  "file.importStep": FileInput,
  "file.importStl": FileInput,
  "file.importDxf": FileInput,
  "file.export3mf": FileOutput,
  "file.exportStep": FileOutput,
  "file.exportDxf": FileOutput,
  "file.exportIges": FileOutput,
  "file.exportObj": FileOutput,
  "file.exportModel": FileOutput,
  "file.exportStlOptions": FileOutput,
  "file.openInSlicer": ExternalLink,
  "file.slicers": Settings2,
  "print.placeOnPlate": ArrowDownToLine,
  "print.autoOrient": Compass,
};

/**
 * Keyed by the kind of a feature, not by a command id, so the two tables can differ: a chamfer
 * feature shares the fillet's icon, while the command "tools.chamfer" has one of its own. The kind
 * "boolean" has a single icon, whereas union, subtract and intersect each have theirs as commands.
 */
const FEATURE_ICONS: Icons = {
  sketch: PencilRuler,
  extrude: ArrowUpFromLine,
  fillet: SquareRoundCorner,
  chamfer: SquareRoundCorner,
  shell: PackageOpen,
  boolean: SquaresUnite,
  move: Move3d,
  setAppearance: Palette,
  importStep: FileInput,
  meshSolid: Boxes,
};

/**
 * The built-in table comes before the registry, so a module can add icons for new commands but not
 * replace one listed above: registering "edit.undo" changes nothing here. An id such as
 * "add.gear", absent from the table, gets its registered icon, or `SquarePlus` from the group
 * "add" if none was registered.
 */
export function commandIcon({ id, group }: Pick<Command, "id" | "group">): Icon {
  return COMMAND_ICONS[id] ?? registeredCommandIcon(id) ?? GROUP_ICONS[group];
}

/**
 * Follows the same order as `commandIcon`, but a kind has no group to fall back on, so an unknown
 * one gets `Boxes`. The `??` is needed although the table's type promises an icon for any string.
 */
export const featureKindIcon = (kind: string): Icon => FEATURE_ICONS[kind] ?? registeredFeatureIcon(kind) ?? Boxes;

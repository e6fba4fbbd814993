import Anchor from "lucide-react/icons/anchor";
import Bolt from "lucide-react/icons/bolt";
import Boxes from "lucide-react/icons/boxes";
import Cog from "lucide-react/icons/cog";
import CopyPlus from "lucide-react/icons/copy-plus";
import FileInput from "lucide-react/icons/file-input";
import FileOutput from "lucide-react/icons/file-output";
import Link2 from "lucide-react/icons/link-2";
import Network from "lucide-react/icons/network";
import Printer from "lucide-react/icons/printer";
import RotateCcw from "lucide-react/icons/rotate-ccw";
import SquareCheck from "lucide-react/icons/square-check-big";
import Table from "lucide-react/icons/table";
import WandSparkles from "lucide-react/icons/wand-sparkles";

import type { Icons } from "#interface/ui-modules/icons.ts";

/** By command; the panel and the badges show the same. */
export const ASSEMBLY_ICONS = {
  "assembly.makeComponent": Boxes,
  "assembly.ground": Anchor,
  "assembly.printInPlace": Printer,
  "assembly.joint": Link2,
  "assembly.suggestJoints": WandSparkles,
  "assembly.screwJoint": Bolt,
  "assembly.coupleGears": Cog,
  "assembly.instance": CopyPlus,
  "assembly.applyPose": SquareCheck,
  "assembly.jointsPanel": Network,
  "assembly.resetPose": RotateCcw,
  "assembly.exportBom": Table,
  "assembly.importSidecar": FileInput,
  "assembly.exportSidecar": FileOutput,
} as const satisfies Icons;

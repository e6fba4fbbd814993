/*
 * Gathers the assembly commands in one list: first those for components, joints, gears and
 * instances, named singly, then the groups for poses and files, which are spread in with their own
 * order.
 */
import type { Command } from "#store/commands/command.ts";

import { groundCommand, instanceCommand, makeComponentCommand, printInPlaceCommand } from "./component-commands.ts";
import { FILE_COMMANDS } from "./file-commands.ts";
import { coupleGearsCommand, jointCommand, screwJointCommand, suggestJointsCommand } from "./joint-commands.ts";
import { POSE_COMMANDS } from "./pose-commands.ts";

export const ASSEMBLY_COMMANDS: readonly Command[] = [
  makeComponentCommand,
  groundCommand,
  printInPlaceCommand,
  jointCommand,
  suggestJointsCommand,
  screwJointCommand,
  coupleGearsCommand,
  instanceCommand,
  ...POSE_COMMANDS,
  ...FILE_COMMANDS,
];

/*
 * Turns a condition into a command's availability, with the reason attached only when the
 * condition fails.
 */
import { ENABLED, type Availability } from "#store/commands/command.ts";

export const availableIf = (condition: boolean, reason: string): Availability =>
  condition ? ENABLED : { enabled: false, reason };

import { basename } from "node:path";

import { errorCode } from "./error-code.ts";

const REASONS = new Map<unknown, string>([
  ["ENOSPC", "the disk is full"],
  ["EDQUOT", "your share of the disk is full"],
  ["EACCES", "you may not write to its folder"],
  ["EPERM", "you may not write to its folder"],
  ["EROFS", "its disk can only be read"],
  ["ENOENT", "its folder is gone"],
  ["ENAMETOOLONG", "its name is too long"],
]);

/** For the user, who knows nothing of the temporary file that the system complains about. */
export function writeFailure(path: string, error: unknown): unknown {
  const code = errorCode(error);
  const reason = REASONS.get(code);
  return reason === undefined ? error : new Error(`Could not write “${basename(path)}”: ${reason} (${String(code)}).`);
}

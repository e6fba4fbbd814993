/*
 * Checks the pose elements of a link, a joint or something within them: the form of the rotation,
 * the numbers, the unit and the frame of reference. A pose is followed to its end whatever is
 * found on the way; an unknown rotation format only leaves out what depends on the numbers.
 */
import { xmlChildren, type XmlElement } from "../../xml/parse-xml.ts";
import { formatXmlNumber } from "../../xml/xml-number.ts";

import type { CheckedModel } from "./checked-model.ts";
import { parseSdfNumbers, readSdfBoolean } from "./sdf-values.ts";

const POSE_SIZES: ReadonlyMap<string, number> = new Map([
  ["euler_rpy", 6],
  ["quat_xyzw", 7],
]);

/** `isPlaced`: the pose of something that should say what it is relative to. */
export function checkPoses(element: XmlElement, elementAt: string, model: CheckedModel, isPlaced = false): void {
  for (const pose of xmlChildren(element, "pose")) checkSdfPose(pose, `${elementAt}/pose`, model, isPlaced);
}

function checkSdfPose(pose: XmlElement, path: string, { scope, report }: CheckedModel, isPlaced: boolean): void {
  const attribute = (name: string): string => pose.attributes.get(name)?.trim() ?? "";
  const format = attribute("rotation_format") || "euler_rpy";
  const size = POSE_SIZES.get(format);
  if (size === undefined) {
    report.error("unsupported_rotation_format", `unsupported pose rotation_format '${format}'`, path);
  }
  const values = size === undefined ? null : parseSdfNumbers(pose, size, "pose", path, report);
  // The quaternion is the last four of the seven numbers. Norm 1 stands in for Euler angles and
  // unreadable numbers, so neither finding follows; 0 0 0 2 has norm 2 and is warned about.
  const norm = values && size === 7 ? Math.hypot(...values.slice(3)) : 1;
  if (norm === 0) report.error("zero_quaternion", "quaternion pose has zero norm", path);
  else if (Math.abs(norm - 1) > 1e-6) {
    report.warn("non_unit_quaternion", `quaternion pose norm is ${formatXmlNumber(norm, 6)}, not 1`, path);
  }

  // Asking for presence first keeps a missing attribute, which means radians, apart from one whose
  // text is no boolean and gives null.
  const usesDegrees = pose.attributes.has("degrees") ? readSdfBoolean(attribute("degrees")) : false;
  if (usesDegrees === null) report.error("invalid_pose_degrees", "pose degrees attribute must be boolean-like", path);
  if (usesDegrees) report.warn("pose_uses_degrees", "pose uses degrees=true; SDF defaults to radians", path);

  const relativeTo = attribute("relative_to");
  // A named frame is checked for any pose. Without one, numbers within 1e-12 of 0 count as no
  // displacement and need no frame.
  if (relativeTo !== "") scope.check(relativeTo, "relative_to", path, report);
  else if (isPlaced && values?.some((value) => Math.abs(value) > 1e-12)) {
    report.warn("pose_missing_relative_to", "nontrivial pose omits explicit relative_to", path);
  }
}

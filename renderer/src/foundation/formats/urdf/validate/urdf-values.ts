/*
 * Reads attributes of URDF elements and reports what is wrong with them. readNumber and readVector
 * add one error under the label and path they are given and then return null, so a caller can go
 * on and gather further findings. checkUrdfOrigin runs readVector for its reports alone and drops
 * the values.
 */
import type { RobotReportCollector } from "../../robots/validation-report.ts";
import { xmlChild, type XmlElement } from "../../xml/parse-xml.ts";
import { readDecimal } from "../../xml/xml-number.ts";

/** Where a value stands, for what the report says of it. */
interface Place {
  /** Such as "joint 'elbow' axis". */
  readonly label: string;
  readonly path: string;
  readonly report: RobotReportCollector;
}

/** Empty when there is none. */
export const attributeOf = (element: XmlElement | null, name: string): string =>
  element?.attributes.get(name)?.trim() ?? "";

export const nameOf = (element: XmlElement): string => attributeOf(element, "name");

/** Null once the report says what is wrong with it. */
export function readNumber(element: XmlElement | null, attribute: string, { label, path, report }: Place) {
  // Taken straight from the map, because attributeOf would make an absent attribute look like an
  // empty one.
  const text = element?.attributes.get(attribute);
  const value = readDecimal(text ?? "");
  // NaN isn't finite either, so its test has to come before the one for infinite values.
  if (text === undefined) report.error("missing_attribute", `${label} requires '${attribute}'`, path);
  else if (Number.isNaN(value)) report.error("invalid_number", `${label} is invalid`, path);
  else if (!Number.isFinite(value)) report.error("nonfinite_number", `${label} must be finite`, path);
  else return value;
  return null;
}

export function readVector(element: XmlElement | null, attribute: string, { label, path, report }: Place) {
  const text = element?.attributes.get(attribute);
  const values = (text?.trim() ?? "").split(/\s+/u).map(readDecimal);
  // The defaults never reach a caller, since the tuple is returned only when there are exactly
  // three values.
  const [x = 0, y = 0, z = 0] = values;
  if (text === undefined) report.error("missing_attribute", `${label} requires '${attribute}'`, path);
  else if (values.some(Number.isNaN)) report.error("invalid_number", `${label} is invalid`, path);
  else if (values.length !== 3) report.error("wrong_vector_size", `${label} must have 3 values`, path);
  else if (!values.every(Number.isFinite)) report.error("nonfinite_number", `${label} values must be finite`, path);
  else return [x, y, z] as const;
  return null;
}

export function checkUrdfOrigin(
  element: XmlElement,
  owner: string,
  ownerPath: string,
  report: RobotReportCollector,
): void {
  const origin = xmlChild(element, "origin");
  for (const attribute of ["xyz", "rpy"]) {
    // Both attributes are optional, as is the origin itself, so an absent one is passed over
    // instead of being reported as missing.
    if (!origin?.attributes.has(attribute)) continue;
    readVector(origin, attribute, { label: `${owner} origin ${attribute}`, path: `${ownerPath}/origin`, report });
  }
}

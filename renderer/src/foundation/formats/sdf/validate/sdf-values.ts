/*
 * Turns the names, texts and numbers of SDF elements into plain values. A missing name or text
 * becomes an empty string, while numbers and booleans that can't be read become null. The number
 * readers put the reason in the report themselves; the boolean reader has no report, so its caller
 * must act on the null.
 */
import type { RobotReportCollector } from "../../robots/validation-report.ts";
import { xmlChild, type XmlElement } from "../../xml/parse-xml.ts";
import { readDecimal } from "../../xml/xml-number.ts";

export const nameOf = (element: XmlElement): string => element.attributes.get("name")?.trim() ?? "";

export const textOf = (element: XmlElement | null): string => element?.text.trim() ?? "";

const INFINITIES: ReadonlyMap<string, number> = new Map([
  ["inf", Infinity],
  ["+inf", Infinity],
  ["-inf", -Infinity],
]);

/** Null once the report says what is wrong; `label` names the value in it. */
export function parseSdfNumbers(
  element: XmlElement,
  count: number,
  label: string,
  path: string,
  report: RobotReportCollector,
): readonly number[] | null {
  const words = textOf(element)
    .split(/\s+/u)
    .filter((word) => word !== "");
  // Lower case serves the lookup alone: "INF" gives Infinity, and a word the table lacks goes to
  // readDecimal as it was written.
  const values = words.map((word) => INFINITIES.get(word.toLowerCase()) ?? readDecimal(word));
  // The count comes first, so a text wrong in both ways gets one error: "1 x" where three are
  // wanted is only a wrong_value_count.
  if (values.length !== count) {
    report.error("wrong_value_count", `${label} must contain ${count} numbers`, path);
  } else if (values.some(Number.isNaN)) {
    report.error("invalid_number", `${label} contains a value that is not a number`, path);
  } else return values;
  return null;
}

interface ScalarOptions {
  readonly required?: boolean;
  readonly allowInfinite?: boolean;
}

/** The number in a child; null when there is none, or none that counts. */
export function readXmlScalar(
  parent: XmlElement,
  child: string,
  parentPath: string,
  report: RobotReportCollector,
  { required = false, allowInfinite = false }: ScalarOptions = {},
): number | null {
  const element = xmlChild(parent, child);
  const path = `${parentPath}/${child}`;
  if (!element) {
    if (required) report.error("missing_value", `<${child}> is required`, path);
    return null;
  }
  // A failed parse has already been reported. Its null is not replaced by the default, which
  // stands in for undefined alone, and so it is returned below without a second error.
  const [value = 0] = parseSdfNumbers(element, 1, child, path, report) ?? [null];
  if (value === null || Number.isFinite(value) || allowInfinite) return value;
  report.error("nonfinite_number", `${child} must be finite`, path);
  return null;
}

/** Null for what is no word for yes or no. */
export function readSdfBoolean(text: string): boolean | null {
  const word = text.trim().toLowerCase();
  if (["1", "true", "yes", "on"].includes(word)) return true;
  return ["0", "false", "no", "off"].includes(word) ? false : null;
}

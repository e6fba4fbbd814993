import { errorText } from "#foundation/basics/text/error-text.ts";

import { parseXml, type XmlElement } from "../xml/parse-xml.ts";

import type { RobotReportCollector } from "./validation-report.ts";

/** What all validators of robot descriptions look at in the same way. */

interface DocumentKind {
  /** Such as "URDF". */
  readonly format: string;
  readonly root: string;
  readonly wrongRoot: string;
}

/** Null once the report says why the text can't be read. */
export function readRobotDocument(
  text: string,
  { format, root, wrongRoot }: DocumentKind,
  report: RobotReportCollector,
): XmlElement | null {
  try {
    const element = parseXml(text);
    if (element.name === root) return element;
    report.error("invalid_root", wrongRoot, "/");
  } catch (error) {
    report.error("invalid_xml", `could not be parsed as ${format} XML: ${errorText(error)}`, "/");
  }
  return null;
}

/** A colon marks the extensions of other programs. */
export function warnUnknownElements(
  { children }: XmlElement,
  allowed: readonly string[],
  path: string,
  report: RobotReportCollector,
): void {
  for (const { name } of children) {
    if (allowed.includes(name) || name.includes(":")) continue;
    const hint = "Unknown elements are silently ignored by consumers; check for typos.";
    report.warn("unknown_element", `unknown element <${name}> under ${path}`, `${path}/${name}`, hint);
  }
}

/** Those that come again, once each. */
export function repeatedNames(names: readonly string[]): readonly string[] {
  const met = new Set<string>();
  const repeated = new Set<string>();
  for (const name of names) (met.has(name) ? repeated : met).add(name);
  return [...repeated];
}

export const quotedList = (names: readonly string[]): string => names.map((name) => `'${name}'`).join(", ");

/** As packages list their files. */
export const packagePath = (path: string): string => path.replaceAll("\\", "/").replace(/^\.\//u, "");

import { quotedList, repeatedNames } from "../../robots/validate-document.ts";
import type { RobotReportCollector } from "../../robots/validation-report.ts";
import type { XmlElement } from "../../xml/parse-xml.ts";

import type { FrameScope } from "./frame-scope.ts";
import { nameOf } from "./sdf-values.ts";

export interface SdfValidationOptions {
  /** Without it the files of meshes are not looked for. */
  readonly meshExists?: (path: string) => boolean;
}

/** What the checks of a model's elements share. */
export interface CheckedModel {
  readonly path: string;
  readonly scope: FrameScope;
  readonly report: RobotReportCollector;
  readonly options: SdfValidationOptions;
}

/** The elements are all of one kind in one scope. */
export function checkDuplicateNames(
  elements: readonly XmlElement[],
  kind: string,
  scopePath: string,
  report: RobotReportCollector,
): void {
  const path = `${scopePath}/${kind}`;
  const names = elements.map(nameOf);
  for (const name of names) if (name === "") report.error("missing_name", `${kind} name is required`, path);
  const repeated = repeatedNames(names.filter((name) => name !== "")).toSorted();
  if (repeated.length === 0) return;
  report.error("duplicate_names", `${kind} names contain duplicates ${quotedList(repeated)}`, path);
}

/** Answers where the element stands; without a name it can't be told from others of its kind. */
export function elementPath(element: XmlElement, scopePath: string, report?: RobotReportCollector): string {
  const name = nameOf(element);
  const path = `${scopePath}/${element.name}`;
  if (name !== "") return `${path}[@name='${name}']`;
  report?.error("missing_name", `${element.name} name is required`, path);
  return path;
}

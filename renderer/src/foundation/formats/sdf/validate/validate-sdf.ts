/*
 * Reads an SDF text and answers a report of errors and warnings together with the version. One
 * collector goes through all steps: reading the document, then, if there is a root to look at, its
 * version and its content. Models at the top and in worlds are handed to validateSdfModel one by
 * one, with the names of the frames that lie around them.
 */
import { readRobotDocument } from "../../robots/validate-document.ts";
import { RobotReportCollector, type RobotValidationReport } from "../../robots/validation-report.ts";
import { xmlChild, xmlChildren, type XmlElement } from "../../xml/parse-xml.ts";

import { checkDuplicateNames, type SdfValidationOptions } from "./checked-model.ts";
import { nameOf } from "./sdf-values.ts";
import { validateSdfModel } from "./validate-model.ts";

const DOCUMENT = { format: "SDF", root: "sdf", wrongRoot: "root element must be <sdf>" };
/**
 * Kept as strings, since "1.1" and "1.10" would be the same number.
 */
const KNOWN_VERSIONS = new Set(["1.4", "1.5", "1.6", "1.7", "1.8", "1.9", "1.10", "1.11", "1.12"]);
const CONTENT = ["model", "world", "actor", "light", "include", "plugin"];

export interface SdfReport extends RobotValidationReport {
  /** Null when the document names none, or can't be read. */
  readonly version: string | null;
}

/** Looks at a model or a world without resolving what lies in other files. */
export function validateSdf(text: string, options: SdfValidationOptions = {}): SdfReport {
  const report = new RobotReportCollector();
  const sdf = readRobotDocument(text, DOCUMENT, report);
  const version = sdf?.attributes.get("version")?.trim() ?? "";
  if (sdf) {
    checkVersion(version, report);
    checkContent(sdf, options, report);
  }
  // An empty version, from a missing attribute or an unreadable document, becomes null here.
  return { ...report.report(), version: version || null };
}

/**
 * Gives one finding at most. A missing version is an error, the rest are warnings: "2.0a" fails
 * the pattern, while "2.0" fits it but is not in the list.
 */
function checkVersion(version: string, report: RobotReportCollector): void {
  if (version === "") report.error("missing_version", "SDF version is required", "/sdf");
  else if (!/^\d+\.\d+(?:\.\d+)?$/u.test(version)) {
    report.warn("unusual_version", `SDF version '${version}' does not look like major.minor`, "/sdf");
  } else if (!KNOWN_VERSIONS.has(version)) {
    report.warn("unknown_sdf_version", `SDF version '${version}' is not a known SDFormat release`, "/sdf");
  }
}

function checkContent(sdf: XmlElement, options: SdfValidationOptions, report: RobotReportCollector): void {
  if (!CONTENT.some((kind) => xmlChild(sdf, kind))) {
    report.error("empty_document", "must define at least one <model>, <world>, or other SDF content", "/sdf");
  }
  const worlds = xmlChildren(sdf, "world");
  const models = xmlChildren(sdf, "model");
  checkDuplicateNames(worlds, "world", "/sdf", report);
  checkDuplicateNames(models, "model", "/sdf", report);
  for (const world of worlds) {
    const name = nameOf(world) || "world";
    const inner = xmlChildren(world, "model");
    checkDuplicateNames(inner, "model", `/sdf/world[@name='${name}']`, report);
    // A model in a world can refer to "world", to the world's own name and to its frames. A model
    // at the top gets "world" alone.
    const frames = ["world", name, ...xmlChildren(world, "frame").map(nameOf)];
    for (const model of inner) validateSdfModel(model, report, frames, options);
  }
  for (const model of models) validateSdfModel(model, report, ["world"], options);
}

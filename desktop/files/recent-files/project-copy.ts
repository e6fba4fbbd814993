import { open, readFile, rm } from "node:fs/promises";

import { errorCode } from "../error-code.ts";
import { writeFailure } from "../write-failure.ts";

const MOST_COPIES = 999;

/** Copies a project beside itself, under the first name that is free, and answers the path of the copy. */
export async function copyProject(source: string): Promise<string> {
  const text = await readFile(source, "utf8");
  for (const { path, projectName } of copyNames(source)) {
    // Whoever takes a name in between keeps it.
    const file = await open(path, "wx").catch((error: unknown) => {
      if (errorCode(error) === "EEXIST") return null;
      throw writeFailure(path, error);
    });
    if (!file) continue;
    try {
      await file.writeFile(renamedProjectText(text, projectName));
      await file.sync();
      return path;
    } catch (error) {
      await rm(path, { force: true });
      throw writeFailure(path, error);
    } finally {
      await file.close();
    }
  }
  throw new Error("No free name for the copy");
}

function* copyNames(source: string): Generator<{ readonly path: string; readonly projectName: string }> {
  const [, folder = "", base = ""] = /^(.*[/\\])?(.*?)(?:\.orvk)?$/is.exec(source) ?? [];
  for (let number = 1; number <= MOST_COPIES; number += 1) {
    const projectName = number === 1 ? `${base} copy` : `${base} copy ${number}`;
    yield { path: `${folder}${projectName}.orvk`, projectName };
  }
}

/** Puts the name into the text of a project; any other text stays as it is. */
function renamedProjectText(text: string, projectName: string): string {
  try {
    // Some editors put a byte-order mark before what they save.
    const project: unknown = JSON.parse(text.replace(/^\uFEFF/u, ""));
    const isNamed =
      typeof project === "object" &&
      project !== null &&
      "projectName" in project &&
      typeof project.projectName === "string";
    return isNamed ? JSON.stringify({ ...project, projectName }, null, 2) : text;
  } catch {
    return text;
  }
}

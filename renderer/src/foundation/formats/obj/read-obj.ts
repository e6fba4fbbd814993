/*
 * Turns the text of an OBJ file into meshes, one for each pair of object and group name that has
 * faces. Statements are read in a single pass: vertices go into one list for the whole file, and
 * faces look up their corners there and add triangles to the group that is open. Afterwards,
 * groups without triangles are dropped and the others get names, mean colours and folders. Faulty
 * faces stop the import with an error, while unknown statements are only counted for a warning.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";

import { addPolygon } from "../mesh-files/add-polygon.ts";
import {
  baseNameOf,
  withDistinctNames,
  type ImportedMeshFile,
  type ImportedObject,
  type ReadProgress,
} from "../mesh-files/imported-mesh-file.ts";
import { MeanColour } from "../mesh-files/mean-colour.ts";
import { MeshAccumulator } from "../mesh-files/mesh-accumulator.ts";
import { TextLines, wordsOf } from "../mesh-files/text-lines.ts";

interface Group {
  readonly objectName: string;
  readonly groupName: string;
  readonly triangles: MeshAccumulator;
  readonly colour: MeanColour;
}

/** They say nothing about the shape of faces, and nobody misses them. */
const IGNORED = new Set(["vt", "vn", "vp", "s", "usemtl", "mtllib", "l", "p"]);
const PROGRESS_STEP = 2 ** 20;

/** One object for each group. */
export function readObj(text: string, fileName: string, onProgress: ReadProgress): ImportedMeshFile {
  const { groups, skipped } = readGroups(text, onProgress);
  // A file name that leaves no base name falls back to "OBJ", so that objects without a name of
  // their own still get one.
  const objects = objectsOf(groups, baseNameOf(fileName, "obj") || "OBJ");
  if (objects.length === 0) throw new Error("The OBJ file has no faces");
  const unsupported = "with unsupported OBJ statements (curves, surfaces)";
  const warning = `${countText(skipped, `line ${unsupported} was`, `lines ${unsupported} were`)} skipped`;
  return { format: "obj", objects, declaredUnit: null, unitScale: 1, warnings: skipped > 0 ? [warning] : [] };
}

function readGroups(text: string, onProgress: ReadProgress): { groups: readonly Group[]; skipped: number } {
  const lines = new TextLines(text);
  // Three numbers for each vertex, shared by all groups, because indices in faces count through
  // the whole file.
  const points: number[] = [];
  // Keyed by the vertex index from 0. Vertices without a colour have no entry.
  const colours = new Map<number, Vec3>();
  const groups = new Map<string, Group>();
  let [objectName, groupName] = ["", ""];
  let group: Group | undefined;
  let [skipped, lineNumber, nextReport] = [0, 0, PROGRESS_STEP];

  function openGroup(): Group {
    // A name that comes up again continues its earlier group: faces after "g a", "g b", "g a" end
    // up in two groups, not three.
    const key = `${objectName}\n${groupName}`;
    const opened = groups.get(key) ?? {
      objectName,
      groupName,
      triangles: new MeshAccumulator(),
      colour: new MeanColour(),
    };
    groups.set(key, opened);
    return opened;
  }

  for (let words = nextStatement(lines); words !== null; words = nextStatement(lines)) {
    lineNumber++;
    const statement = words[0];
    if (statement === undefined) continue;
    if (statement === "v") {
      // A colour needs the keyword, three coordinates and three colour parts, so 7 words; a line
      // with a fourth coordinate alone has 5. This must run before the push, while the length
      // still gives the index of the new vertex.
      if (words.length >= 7) colours.set(points.length / 3, [Number(words[4]), Number(words[5]), Number(words[6])]);
      points.push(Number(words[1]), Number(words[2]), Number(words[3]));
    } else if (statement === "f") {
      const corners = cornersOfFace(words.slice(1), points.length / 3, lineNumber);
      // Opened only by the first face, so names that no face follows leave no empty group behind.
      group ??= openGroup();
      addPolygon(group.triangles, points, corners);
      // A vertex counts once for each face corner that uses it, so the mean leans towards vertices
      // shared by many faces.
      for (const corner of corners) group.colour.add(colours.get(corner));
    } else if (statement === "o" || statement === "g") {
      const name = words.slice(1).join(" ");
      // A new object also ends the group of the one before. The next face then opens the group for
      // the new names.
      [objectName, groupName] = statement === "o" ? [name, ""] : [objectName, name];
      group = undefined;
    } else if (!IGNORED.has(statement)) {
      skipped++;
    }
    // Reports come at least 2 ** 20 characters apart, so short files may cause none.
    if (lines.position > nextReport) {
      onProgress(lines.position / text.length);
      nextReport = lines.position + PROGRESS_STEP;
    }
  }
  return { groups: [...groups.values()], skipped };
}

/** The words of the next line with those that continue it, without the comment. */
function nextStatement(lines: TextLines): readonly string[] | null {
  let line = lines.next();
  if (line === null) return null;
  let statement = "";
  // A backslash at the end joins the next line with a space between: "f 1 2\" and "3" become "f 1
  // 2 3". If the text ends after a backslash, the line is null and what was gathered still counts.
  for (; line?.endsWith("\\"); line = lines.next()) statement += `${line.slice(0, -1)} `;
  statement += line ?? "";
  const comment = statement.indexOf("#");
  return wordsOf(comment < 0 ? statement : statement.slice(0, comment));
}

function cornersOfFace(words: readonly string[], vertexCount: number, lineNumber: number): readonly number[] {
  const fault = (message: string): Error => new Error(`Line ${lineNumber}: ${message}`);
  const corners = words.map((word) => {
    // Only the part before the first slash is the vertex: "5/2/7" gives 5. The others point to
    // texture coordinates and normals.
    const slash = word.indexOf("/");
    const index = Number(slash < 0 ? word : word.slice(0, slash));
    if (!Number.isInteger(index) || index === 0) throw fault(`Invalid face index "${word}"`);
    // Checked against the vertices read so far, so a face can't refer to one that is declared
    // after it.
    if (Math.abs(index) > vertexCount) throw fault(`Face index ${index} refers to a missing vertex`);
    // Positive indices count from 1, negative ones back from the newest vertex: with 10 vertices,
    // 1 becomes 0 and -1 becomes 9.
    return index > 0 ? index - 1 : vertexCount + index;
  });
  if (corners.length < 3) throw fault("A face needs at least three vertices");
  return corners;
}

function objectsOf(groups: readonly Group[], baseName: string): readonly ImportedObject[] {
  const kept = groups
    .map((group) => ({ ...group, mesh: group.triangles.finish() }))
    .filter(({ mesh }) => mesh.triangleCount > 0);
  // Objects with at least one named group get a folder of their own. In "car.obj", group "door" of
  // object "body" goes to car / body, and an ungrouped "wheel" straight into car. A single mesh
  // gets no folder.
  const withFolder = new Set(kept.filter((group) => group.objectName && group.groupName).map((g) => g.objectName));
  return withDistinctNames(
    kept.map(({ objectName, groupName, colour, mesh }) => ({
      name: groupName || objectName || baseName,
      color: colour.hex(),
      folder: kept.length === 1 ? [] : [baseName, ...(withFolder.has(objectName) ? [objectName] : [])],
      mesh,
    })),
  );
}

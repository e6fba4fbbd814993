import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { DrawingEntity } from "#foundation/formats/drawings/drawing-entity.ts";
import { writeDxf } from "#foundation/formats/dxf/write-dxf.ts";
import { tasksDuring } from "#test/support/bench/page-tasks.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { binaryStl, torusTriangles } from "#test/support/files/sample-meshes.ts";
import { REAL_FILES } from "#test/support/judges/real-files.ts";
import { dropFiles } from "#test/support/program/drop-files.ts";
import { createAppHome } from "#test/support/program/start-app.ts";

const LONGEST_TASK_MS = 100;
/** Until the view has drawn what came, and its recovery copy is begun. */
const AFTERMATH_MS = 3000;

const groups = (count: number): string =>
  Array.from({ length: count }, (_, n) => `v ${n} 0 0\nv ${n} 9 0\nv ${n} 0 9\ng g${n}\nf -1 -2 -3\n`).join("");

const rectangle = (x: number, y: number, width: number, height: number): readonly DrawingEntity[] => {
  const corners: readonly Vec2[] = [
    [x, y],
    [x + width, y],
    [x + width, y + height],
    [x, y + height],
  ];
  return corners.map((a, index) => ({ kind: "line", a, b: corners[(index + 1) % 4] ?? a }));
};

/** A plate with rows of round and rectangular holes. */
const perforatedSheet = (columns: number, rows: number): readonly DrawingEntity[] => [
  ...rectangle(0, 0, 10 * columns, 20 * rows),
  ...Array.from({ length: columns * rows }, (_, n): readonly DrawingEntity[] => {
    const [x, y] = [10 * (n % columns), 20 * Math.floor(n / columns)];
    return [...rectangle(x + 2, y + 2, 5, 6), { kind: "circle", center: [x + 5, y + 14], radius: 2 }];
  }).flat(),
];

test.for([
  { what: "an STL of 605,000 triangles", name: "ring.stl", content: () => binaryStl(torusTriangles(550)) },
  { what: "an OBJ of 1,000 groups", name: "groups.obj", content: () => groups(1000) },
  { what: "a STEP assembly", name: `${REAL_FILES.importer}/cax-if/as1-tu-203.stp`, content: null },
  { what: "a DXF of 6,254 curves", name: "sheet.dxf", content: () => writeDxf(perforatedSheet(50, 25), "R2000", 4) },
])("the page answers while it imports $what", async ({ what, name, content }) => {
  const home = createAppHome();
  const path = content ? join(home.folder, name) : name;
  if (content) writeFileSync(path, content());
  const { page } = await home.start();
  await page.waitForSelector("[data-kernel-status=ready]");
  // The first thing in the view makes it compile its programs.
  writeFileSync(join(home.folder, "first.obj"), groups(30).replaceAll(/^g.*$/gmu, ""));
  await dropFiles(page, join(home.folder, "first.obj"));
  await page.getByRole("button", { name: "Dismiss" }).click();
  await page.waitForTimeout(AFTERMATH_MS);

  const tasks = await tasksDuring(page, async () => {
    await dropFiles(page, path);
    if (name.endsWith(".dxf")) await page.getByRole("button", { name: "Import as sketch" }).click();
    await page.getByText(/^Imported |curves and/u).waitFor();
    await page.waitForTimeout(AFTERMATH_MS);
  });
  const longest = (time: "dur" | "tdur"): number => Math.max(...tasks.map((task) => (task[time] ?? 0) / 1000));
  // Without a graphics card the page also waits, far longer, for pictures to be drawn.
  console.log(`with all waiting: ${Math.round(longest("dur"))} ms`);
  reportAgainstYardstick(
    `processor time of the longest task while importing ${what}`,
    longest("tdur"),
    LONGEST_TASK_MS,
  );
});

/** Saves one version of a project after the other, as the desktop program does, until it is killed. */
import { createFileServices } from "../../desktop/files/file-services.ts";

import { versionText } from "./saved-versions.ts";

const [project = "", firstVersion] = process.argv.slice(2);
const { handlers } = createFileServices({ dataFolder: import.meta.dirname, chooseFile: async () => project });
await handlers["project.saveDialog"](undefined);
for (let version = Number(firstVersion); ; version += 1) {
  await handlers["project.save"](project, versionText(version));
  // One character for each save that has succeeded.
  process.stdout.write(".");
}

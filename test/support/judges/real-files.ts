import { createRequire } from "node:module";
import { dirname, join } from "node:path";

const require = createRequire(import.meta.url);

/** Files from many CAD systems, read in place. The last two are Debian packages: see `lacksJudge`. */
export const REAL_FILES = {
  importer: join(dirname(require.resolve("occt-import-js/package.json")), "test/testfiles"),
  "freecad-common": "/usr/share/freecad/Mod/Idf/Idflibs",
  "occt-misc": "/usr/share/opencascade/data",
};

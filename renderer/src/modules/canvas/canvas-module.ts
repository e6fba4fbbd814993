/*
 * Registers what the canvas adds to the program apart from its interface: commands, agent API
 * methods and feature kinds, the project file field for pictures, and the importer for picture
 * files. Most of it is plain data that the module installer reads. The two hooks do the rest:
 * onInstall makes the global registrations, and install sets up TIFF decoding where workers are
 * available.
 */
import { registerProjectFileField } from "#foundation/model/document/project-file-fields.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import { registerFileImporter } from "#store/imports/file-importers.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { INSERT_DECAL } from "./api/decal-method.ts";
import { canvasKindSpecs } from "./api/feature-kinds.ts";
import { CALIBRATE_IMAGE, INSERT_IMAGE } from "./api/image-methods.ts";
import { canvasCommands } from "./commands.ts";
import { PICTURE_EXTENSIONS } from "./convert/picture-format.ts";
import { decodeTiffIn } from "./convert/tiff/tiff-first-page.ts";
import { insertPictureAsImage } from "./insert/insert-picture.ts";
import { IMAGES_FIELD } from "./pictures/images-field.ts";
import { imagesSaver } from "./pictures/images-saver.ts";

/** Pictures in the model: to trace over, and on faces. */
export const canvasModule: CoreModule = {
  id: "canvas",
  commands: [{ order: COMMAND_GROUP_ORDER.canvas, commands: canvasCommands }],
  api: {
    methods: [
      {
        order: API_ORDER.methods.canvas,
        methods: {
          "image.insert": INSERT_IMAGE,
          "image.calibrate": CALIBRATE_IMAGE,
          "decal.insert": INSERT_DECAL,
        },
      },
    ],
    featureKinds: [{ order: API_ORDER.featureKinds.canvas, kinds: canvasKindSpecs }],
  },
  fileFormatFields: [imagesSaver],
  onInstall() {
    registerProjectFileField(IMAGES_FIELD);
    registerFileImporter({
      id: "canvas.picture",
      module: "canvas",
      label: "pictures (PNG, JPEG, TIFF, BMP, GIF, ICO, WebP, camera RAW) and PDF",
      extensions: PICTURE_EXTENSIONS,
      // Passes on the answer of the insertion, so a message about a failure reaches whoever
      // started the import.
      importFile: ({ name, bytes }) => insertPictureAsImage(name, bytes),
    });
  },
  // Hands over a function that creates the worker, so installing the module starts none itself.
  install({ workers }) {
    if (workers) {
      decodeTiffIn(() => new Worker(new URL("./convert/tiff/tiff.worker.ts", import.meta.url), { type: "module" }));
    }
  },
};

/*
 * Registers the document model as soon as it is loaded.
 */
import { registerDocumentModel } from "#foundation/document-model.ts";

registerDocumentModel();

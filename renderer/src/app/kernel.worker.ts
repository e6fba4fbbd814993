import manifoldWasm from "manifold-3d/manifold.wasm?url";
import libraryWasm from "replicad-opencascadejs/wasm?url";

import { registerDocumentModel } from "#foundation/document-model.ts";
import { FeatureReceiver, type SentRequest } from "#kernel/protocol/feature-transport.ts";
import { bootKernel } from "#kernel/session/boot-kernel.ts";
import { createKernelDispatcher, type PostResponse } from "#kernel/session/dispatcher.ts";

registerDocumentModel();

const post: PostResponse = (response, buffers = []) => self.postMessage(response, { transfer: [...buffers] });

const session = bootKernel({ libraryWasm, manifoldWasm }, (status) => post({ type: "status", status }));
const dispatch = createKernelDispatcher(session, post);
const features = new FeatureReceiver();

self.addEventListener("message", ({ data }: MessageEvent<SentRequest>) => void dispatch(features.decode(data)));

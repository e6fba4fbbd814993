import manifoldWasm from "manifold-3d/manifold.wasm?url";
import libraryWasm from "replicad-opencascadejs/wasm?url";

import { registerDocumentModel } from "#foundation/document-model.ts";
import { FeatureReceiver, type SentRequest } from "#kernel/protocol/feature-transport.ts";
import { bootKernel } from "#kernel/session/boot-kernel.ts";
import { createKernelDispatcher, type PostResponse } from "#kernel/session/dispatcher.ts";
import { warmUp } from "#kernel/session/warm-up.ts";

registerDocumentModel();

const post: PostResponse = (response, buffers = []) => self.postMessage(response, { transfer: [...buffers] });

const booting = bootKernel({ libraryWasm, manifoldWasm }, (status) => post({ type: "status", status }));
const dispatch = createKernelDispatcher(booting, post);
const features = new FeatureReceiver();
let isAsked = false;

self.addEventListener("message", ({ data }: MessageEvent<SentRequest>) => {
  isAsked = true;
  void dispatch(features.decode(data));
});

// Whatever goes wrong here, the next request tells.
booting.then((session) => warmUp(session, () => isAsked)).catch(() => {});

import type { CapturedImage, CaptureOptions } from "./capture.ts";
import { rgbaToPngBlob } from "./png-blob.ts";

interface ViewSize {
  /** In logical pixels. */
  readonly width: number;
  readonly height: number;
  /** Device pixels for a logical pixel. */
  readonly dpr: number;
}

/** How the 3D view on the page lets others take pictures of it. */
export interface ViewCapture {
  readonly capture: (options: CaptureOptions) => Promise<CapturedImage>;
  readonly size: () => ViewSize;
}

let current: ViewCapture | null = null;

/** Null when the view goes away. */
export function registerViewCapture(capture: ViewCapture | null): void {
  current = capture;
}

export async function renderViewPixels(options: CaptureOptions): Promise<CapturedImage> {
  if (!current) throw new Error("The 3D view is not available.");
  return current.capture(options);
}

/** The options come back with the image, so that it can be told how it was made. */
export async function renderViewPng(options: CaptureOptions): Promise<CaptureOptions & { readonly png: Blob }> {
  const { rgba, width, height } = await renderViewPixels(options);
  return { png: await rgbaToPngBlob(rgba, width, height), ...options };
}

/** Null without a view. */
export const liveViewportSize = (): ViewSize | null => current?.size() ?? null;

import { useState, type ComponentProps, type ReactNode } from "react";

interface OnlinePictureProps extends Omit<ComponentProps<"img">, "src" | "alt"> {
  readonly src: string | null;
  readonly alt: string;
  /** Stands in for a picture that there is none of, or that can't be had. */
  readonly fallback?: ReactNode;
}

/** A picture from another host, which isn't told where it is shown. */
export function OnlinePicture({ src, alt, fallback = null, ...image }: OnlinePictureProps): ReactNode {
  const [missing, setMissing] = useState<string>();
  if (src === null || src === missing) return fallback;
  return <img {...image} src={src} alt={alt} referrerPolicy="no-referrer" onError={() => setMissing(src)} />;
}

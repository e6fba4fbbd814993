import File from "lucide-react/icons/file";
import type { ReactNode } from "react";

/** Of a project or a template; a plain document where there is none. */
export const Picture = ({ address }: { readonly address: string | null | undefined }): ReactNode => (
  <span className="kor-home-picture">
    {address ? <img src={address} alt="" draggable={false} /> : <File size={32} strokeWidth={1.25} />}
  </span>
);

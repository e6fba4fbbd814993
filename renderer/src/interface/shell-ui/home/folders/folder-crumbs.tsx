/*
 * Renders the trail of folders from the top level down to the one shown. Each place before the
 * last is a button that goes there and also takes dropped projects, while the last is plain text
 * marked as the current location. With an empty path the top level is itself the current place, so
 * "Projects" is a heading without a button.
 */
import ChevronRight from "lucide-react/icons/chevron-right";
import { Fragment, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";

import type { HomeFolder } from "./home-folders.ts";
import { useProjectDrop } from "./project-drag.ts";

type ShowFolder = (id: string | null) => void;

interface FolderCrumbsProps {
  /** From the top level down to the folder that is shown. */
  readonly path: readonly HomeFolder[];
  readonly onShow: ShowFolder;
}

export const FolderCrumbs = ({ path, onShow }: FolderCrumbsProps): ReactNode => (
  <nav className="kor-home-crumbs" aria-label="Folders">
    <h2>{path.length === 0 ? "Projects" : <Crumb id={null} name="Projects" onShow={onShow} />}</h2>
    {path.map(({ id, name }, index) => (
      <Fragment key={id}>
        <ChevronRight size={14} />
        {index < path.length - 1 ? (
          <Crumb id={id} name={name} onShow={onShow} />
        ) : (
          <span className="ov-truncate" aria-current="location">
            {name}
          </span>
        )}
      </Fragment>
    ))}
  </nav>
);

interface CrumbProps {
  readonly id: string | null;
  readonly name: string;
  readonly onShow: ShowFolder;
}

function Crumb({ id, name, onShow }: CrumbProps): ReactNode {
  // For the "Projects" crumb the id is null, so dropping a project there takes it out of its
  // folder.
  const drop = useProjectDrop(id);
  return (
    <Button variant="quiet" onClick={() => onShow(id)} {...drop}>
      <span className="ov-truncate">{name}</span>
    </Button>
  );
}

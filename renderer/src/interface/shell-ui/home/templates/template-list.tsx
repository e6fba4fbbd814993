/*
 * Lists the project templates on Home as tiles, each of which asks the project file store to start
 * a project from its template. While isBusy is set all the buttons are disabled, so that no second
 * request can start.
 */
import type { ReactNode } from "react";

import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { listProjectTemplates } from "#store/modules/project-templates.ts";

import { Picture } from "../picture.tsx";

import { templateThumbnails } from "./template-thumbnails.ts";

/**
 * The picture is looked up by the template's id, so a new template needs an entry in
 * templateThumbnails under the same id.
 */
export const TemplateList = ({ isBusy }: { readonly isBusy: boolean }): ReactNode => (
  <section>
    <h2>New from template</h2>
    <ul className="kor-home-tiles">
      {listProjectTemplates().map(({ id, name, description }) => (
        <li key={id} className="kor-home-tile">
          <Tooltip content={description} contents>
            <button
              type="button"
              className="kor-home-open"
              disabled={isBusy}
              onClick={() => void projectFileStore.getState().requestTemplate(id)}
            >
              <Picture address={templateThumbnails[id]} />
              <span className="kor-home-words">
                <strong>{name}</strong>
              </span>
            </button>
          </Tooltip>
        </li>
      ))}
    </ul>
  </section>
);

/*
 * Warns about imported meshes that the analysis passes over, and offers to convert one to a solid.
 * It draws nothing when there are none.
 */
import type { ReactNode } from "react";

import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";
import { documentStore } from "#store/document/document-store.ts";

/**
 * The selection must be set first: the command is given no mesh, so the selection is what tells it
 * which one is meant.
 */
function convert({ id }: ReferenceMesh): void {
  documentStore.getState().setSelection([{ kind: "mesh", meshId: id }]);
  runCommandIfEnabled("tools.meshToSolid");
}

/** Only solids are analysed, so a clean report says nothing of these. */
export function UncheckedMeshes({ meshes }: { readonly meshes: readonly ReferenceMesh[] }): ReactNode {
  // The second mesh only decides the wording. With several meshes the button still converts just
  // the first.
  const [first, another] = meshes;
  if (!first) return null;
  return (
    <div className={rightStackClasses.stack} data-tight="">
      <Callout tone="warning">
        <div>
          {another
            ? `${meshes.length} imported meshes aren’t checked: only solids are.`
            : `“${first.name}” isn’t checked: it is an imported mesh, not a solid.`}
        </div>
        <Button size="small" onClick={() => convert(first)}>
          Convert Mesh to Solid…
        </Button>
      </Callout>
    </div>
  );
}

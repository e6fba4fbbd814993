/*
 * Lists materials and colours and applies the one clicked to the current selection. The selection
 * and the features are read from the document store, while the search text, the category and the
 * last message live only in the panel. Each action returns either a text to show or null, and that
 * result goes straight into the message line. When there is no message, the line tells what the
 * next click would affect.
 */
import Search from "lucide-react/icons/search";
import { useState, type ReactNode } from "react";

import { countText } from "#foundation/basics/text/count-text.ts";
import { MATERIAL_CATEGORIES, searchMaterials } from "#foundation/model/materials/find-material.ts";
import type { Material } from "#foundation/model/materials/material.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { Select } from "#interface/kit/choices/select.tsx";
import { Tile, TileGrid } from "#interface/kit/choices/tile-grid.tsx";
import { ColourPalette } from "#interface/kit/fields/colour-palette.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { FormSection } from "#interface/kit/fields/form.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { viewDialogStore } from "#interface/shell-ui/view-dialogs.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import {
  selectedFacesAndBodies,
  selectionColourApply,
  selectionFaceColourApply,
  selectionMaterialApply,
} from "../appearance/apply-appearance.ts";
import { QUICK_COLOURS } from "../appearance/quick-colours.ts";

import { materialBallStyle } from "./material-ball.ts";
import { usedMaterials } from "./used-materials.ts";

/**
 * Stands for no filter among the category values, so it must differ from the name of each real
 * category.
 */
const ALL = "all";
const CATEGORIES = [
  { value: ALL, label: "All categories" },
  ...MATERIAL_CATEGORIES.map((category) => ({ value: category, label: category })),
];

/**
 * Faces win over bodies: with two faces and one body selected, only the faces are counted. With
 * neither, the text asks for a selection.
 */
function describeTarget(state: Pick<DocumentState, "selection">): string {
  const { faces, bodyIds } = selectedFacesAndBodies(state);
  if (faces.length > 0) return countText(faces.length, "face");
  return bodyIds.length > 0 ? countText(bodyIds.length, "body", "bodies") : "Select bodies or faces";
}

/**
 * Reads the selection at the moment of the click. Without bodies it returns the reason and leaves
 * the dialog shut; null means that the dialog was given the bodies.
 */
function openColourDialog(): string | null {
  const { bodyIds } = selectedFacesAndBodies(documentStore.getState());
  if (bodyIds.length === 0) return "Select bodies for colour and transparency.";
  viewDialogStore.getState().setColourDialog(bodyIds);
  return null;
}

/** Gives what is selected a material or a colour. */
export function MaterialsPanel(): ReactNode {
  const selection = useSelected(documentStore, (state) => state.selection);
  // Followed so that the list of used materials is worked out again when a step changes.
  const features = useSelected(documentStore, (state) => state.features);
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState(ALL);
  // Null lets the description of the target show through; a string takes its place.
  const [message, setMessage] = useState<string | null>(null);
  // Search and category both have to match, and the category test is skipped while all are shown.
  const found = searchMaterials(search).filter((material) => category === ALL || material.category === category);
  // The used ones appear only while nothing narrows the list, so they never stand above results
  // that they do not match. Blanks alone do not count as a search.
  const used = search.trim() === "" && category === ALL ? usedMaterials(features) : [];
  // Shared by both lists of balls, so a used material is applied in the same way as one from the
  // full list.
  const wear = ({ id }: Material): void => setMessage(selectionMaterialApply(id));
  return (
    <>
      <output className="ov-hint">{message ?? describeTarget({ selection })}</output>
      <TextField
        icon={<Search size={14} />}
        aria-label="Search materials"
        placeholder="Search materials"
        value={search}
        onChange={({ currentTarget }) => setSearch(currentTarget.value)}
      />
      <Select
        aria-label="Material category"
        options={CATEGORIES}
        value={category}
        onChange={({ target }) => setCategory(target.value)}
      />
      {used.length > 0 && <Balls title="Used in this project" materials={used} onPick={wear} />}
      <Balls title="Materials" materials={found} onPick={wear} />
      <FormSection title="Colour">
        <ColourPalette
          aria-label="Colour"
          round
          spokenPrefix="Colour "
          colours={QUICK_COLOURS}
          value={null}
          onPick={(color) => setMessage(selectionColourApply(color))}
        />
      </FormSection>
      <div className={rightStackClasses.line} data-wrap="">
        <Button size="small" onClick={() => setMessage(openColourDialog())}>
          Colour and transparency…
        </Button>
        <Button size="small" variant="quiet" onClick={() => setMessage(selectionMaterialApply(null))}>
          Remove material
        </Button>
        {selection.some(({ kind }) => kind === "face") && (
          <Button size="small" variant="quiet" onClick={() => setMessage(selectionFaceColourApply(null))}>
            Face colour as body
          </Button>
        )}
      </div>
    </>
  );
}

interface BallsProps {
  readonly title: string;
  readonly materials: readonly Material[];
  readonly onPick: (material: Material) => void;
}

/**
 * The ids serve as keys, so a list must not hold the same material twice. The text for an empty
 * list can appear only under the full list, since the used ones are left out altogether when there
 * are none.
 */
const Balls = ({ title, materials, onPick }: BallsProps): ReactNode => (
  <FormSection title={title}>
    {materials.length === 0 && <p className="ov-hint">No material matches.</p>}
    <TileGrid>
      {materials.map((material) => (
        <Tile
          key={material.id}
          ball={materialBallStyle(material)}
          name={material.name}
          tip={`${material.name} · ${material.category}`}
          aria-label={`Material ${material.name}`}
          onClick={() => onPick(material)}
        />
      ))}
    </TileGrid>
  </FormSection>
);

/** Everything on boards besides drawings and text. A page on which users only draw doesn't load it. */
import { AddObjectTool } from '../api/add-object-tool.ts';
import { CameraTool } from '../api/camera-tool.ts';
import { CutOutTool } from '../api/cut-out-tool.ts';
import { DrawingInstrumentsTool } from '../api/drawing-instruments-tool.ts';
import { FloodFillTool } from '../api/flood-fill-tool.ts';
import { ResizeTool, RotateTool } from '../api/frame-tools.ts';
import { PointerTool } from '../api/pointer-tool.ts';
import { SelectTool } from '../api/select-tool.ts';
import { ZoomTool } from '../api/zoom-tool.ts';
import { documentImporter } from '../import/document-importer.ts';
import { pictureImporter } from '../import/picture-importer.ts';
import { documentWith } from '../kinds/document.ts';
import { instrumentIn } from '../kinds/instrument.ts';
import type { Kind } from '../kinds/kind.ts';
import { picture } from '../kinds/picture.ts';
import { placeholder } from '../kinds/placeholder.ts';
import { shape } from '../kinds/shape.ts';
import type { MeasurementSystem } from '../vocabulary.ts';

export { objectActions } from './actions.ts';

/** The current settings of the user. */
interface ObjectSettings {
  readonly measurementSystem: MeasurementSystem;
  readonly highlightPDFLinks: boolean;
}

export function objectKinds(settings: ObjectSettings): readonly Kind[] {
  const kinds: readonly unknown[] = [
    documentWith(() => settings.highlightPDFLinks),
    instrumentIn(() => settings.measurementSystem),
    picture,
    placeholder,
    shape,
  ];
  return kinds as readonly Kind[];
}

/** Importers that make these kinds of object. */
export const objectImporters = [pictureImporter, documentImporter];

/** The engine's tools, by the names under which scripts ask for them. */
export const toolClasses = {
  ZTAddObjectTool: AddObjectTool,
  ZTCameraTool: CameraTool,
  ZTCutOutTool: CutOutTool,
  ZTDrawingInstrumentsTool: DrawingInstrumentsTool,
  ZTFloodFillTool: FloodFillTool,
  ZTPointerTool: PointerTool,
  ZTResizeTool: ResizeTool,
  ZTRotateTool: RotateTool,
  ZTSelectTool: SelectTool,
  ZTZoomTool: ZoomTool,
};

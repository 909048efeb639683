/*
 * Builds models inside a browser page for the Node script that opens it. The script reads the
 * paths, then asks for one model at a time and gets its bytes as text.
 */
import '@fontsource/noto-sans/latin-700.css';
import '@fontsource/noto-sans/latin-800.css';
import '@fontsource/noto-sans/latin-900.css';
import type { Object3D } from 'three';
import { GLTFExporter } from 'three/examples/jsm/exporters/GLTFExporter.js';
import { allCoinTypes } from '../../widgets/coin-counter/index.ts';
import { coinModel } from './coin-mesh.ts';
import { dieModel } from './die.ts';

declare global {
  interface Window {
    /** The path of every model below the widgets' folder. */
    modelPaths: string[];
    /** A binary glTF file in base 64. */
    makeModel: (path: string) => Promise<string>;
  }
}

const models: Readonly<Record<string, () => Object3D>> = {
  ...Object.fromEntries(allCoinTypes.map((type) => [`coin-counter/scene/models/${type}.glb`, () => coinModel(type)])),
  'dice/scene/models/dice_highres_red.glb': dieModel,
};

window.modelPaths = Object.keys(models);
window.makeModel = async (path) => {
  // Drawing on a canvas does not wait for fonts, so without this the first coins could get a
  // fallback typeface. The weights match the imported styles.
  await Promise.all([700, 800, 900].map((weight) => document.fonts.load(`${weight} 20px 'Noto Sans'`)));
  const file = await new GLTFExporter().parseAsync(models[path]!(), { binary: true });
  const url = await new Promise<string>((resolve) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.readAsDataURL(new Blob([file as ArrayBuffer]));
  });
  // Cuts off the data URL's prefix, up to the comma, leaving bare base 64.
  return url.slice(url.indexOf(',') + 1);
};

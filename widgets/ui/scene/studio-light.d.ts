import { Scene } from 'three';
/** What metal and lacquer reflect: a dark room with a few large lamps, as where products are photographed. */
export declare function StudioLight({ intensity }: { intensity: number }): null;
export declare function studio(): Scene;

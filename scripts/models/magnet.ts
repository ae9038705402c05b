// A horseshoe magnet that faces the viewer, with its poles up.
import { Shape } from 'three';
import { extrude } from './extrude';
import type { Part } from './gltf-file';
import { red, steel } from './materials';

const OUTER = 40;
const INNER = 19;
const THICKNESS = 22;
const BEVEL = 2.5;
const POLE_START = 34;
const POLE_END = 54;

function pole(side: 1 | -1): Shape {
  const [left, right] = [side * INNER, side * OUTER].sort((a, b) => a - b) as [number, number];
  return new Shape()
    .moveTo(left, POLE_START)
    .lineTo(right, POLE_START)
    .lineTo(right, POLE_END)
    .lineTo(left, POLE_END) as Shape;
}

export function magnet(): Part[] {
  const bow = new Shape()
    .moveTo(-OUTER, POLE_START)
    .lineTo(-OUTER, 0)
    .absarc(0, 0, OUTER, Math.PI, 2 * Math.PI, false)
    .lineTo(OUTER, POLE_START)
    .lineTo(INNER, POLE_START)
    .lineTo(INNER, 0)
    .absarc(0, 0, INNER, 2 * Math.PI, Math.PI, true)
    .lineTo(-INNER, POLE_START) as Shape;
  return [
    { material: red, geometry: extrude(bow, THICKNESS, BEVEL) },
    { material: steel, geometry: extrude(pole(-1), THICKNESS, BEVEL) },
    { material: steel, geometry: extrude(pole(1), THICKNESS, BEVEL) },
  ];
}

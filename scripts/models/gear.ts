// A gear that faces the viewer. One tooth is painted, so that a full turn is visible.
import { Path, Shape } from 'three';
import { extrude } from './extrude';
import type { Part } from './gltf-file';
import { gold, signal, steel, titanium } from './materials';

const TEETH = 14;
const ROOT = 40;
const TIP = 50;

/**
 * Outline of a tooth: the radius, and half the tooth's width there as a fraction of the distance between two
 * teeth.
 */
const outline = [
  [ROOT, 0.3],
  [ROOT + 4, 0.25],
  [TIP, 0.13],
] as const;

function at(radius: number, tooth: number): [number, number] {
  const angle = (tooth / TEETH) * 2 * Math.PI + Math.PI / 2;
  return [radius * Math.cos(angle), radius * Math.sin(angle)];
}

function rim(): Shape {
  const shape = new Shape();
  for (let tooth = 0; tooth < TEETH; tooth++) {
    const rising = outline.map(([radius, half]) => at(radius, tooth - half));
    const falling = outline.map(([radius, half]) => at(radius, tooth + half)).toReversed();
    for (const [x, y] of [...rising, at(TIP, tooth), ...falling, at(ROOT, tooth + 0.5)]) {
      if (shape.curves.length === 0 && shape.currentPoint.length() === 0) shape.moveTo(x, y);
      else shape.lineTo(x, y);
    }
  }
  shape.holes.push(circle(0, 0, 31));
  return shape;
}

function circle(x: number, y: number, radius: number): Path {
  return new Path().absarc(x, y, radius, 0, 2 * Math.PI, true);
}

function disc(radius: number, holes: readonly Path[]): Shape {
  const shape = new Shape().absarc(0, 0, radius, 0, 2 * Math.PI, false) as Shape;
  shape.holes.push(...holes);
  return shape;
}

function boreWithKeyway(): Path {
  const half = Math.asin(2.5 / 8);
  const path = new Path().absarc(0, 0, 8, Math.PI / 2 - half, Math.PI / 2 + half, true) as Path;
  return path.lineTo(-2.5, 11).lineTo(2.5, 11) as Path;
}

export function gear(): Part[] {
  const holes = Array.from({ length: 5 }, (_, index) => {
    const angle = (index / 5) * 2 * Math.PI + Math.PI / 2;
    return circle(22.5 * Math.cos(angle), 22.5 * Math.sin(angle), 6);
  });
  const mark = new Shape().absarc(0, 44.5, 2.2, 0, 2 * Math.PI, false) as Shape;
  return [
    { material: titanium, geometry: extrude(rim(), 16, 1.2) },
    { material: steel, geometry: extrude(disc(32, [...holes, circle(0, 0, 12)]), 8, 0.8) },
    { material: gold, geometry: extrude(disc(14, [boreWithKeyway()]), 20, 1.2) },
    { material: signal, geometry: extrude(mark, 16.4, 0.2) },
  ];
}

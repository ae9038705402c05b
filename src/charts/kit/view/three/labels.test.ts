/*
 * Runs drawLabels against a fake 2D context that records each text with its position, while a
 * camera circles the cube in steps of 3 degrees at two heights. Every view must be free of
 * overlapping texts and still show the titles and the inner ticks.
 */
import { PerspectiveCamera } from 'three';
import { expect, it } from 'vitest';
import type { Axis3DModel, Chart3DModel } from '../../model/chart-3d';
import { stockThemeDark } from '../../themes';
import { Pen } from '../pen';
import { backWalls } from './box';
import { drawLabels } from './labels';

const LETTER_WIDTH = 7;
const LINE_HEIGHT = 12;

it.each([0.2, 2.2])('writes no label over another one, seen from any side at height %d', (height) => {
  let written: { text: string; x: number; y: number }[] = [];
  const context = {
    canvas: { width: 340, height: 320 },
    measureText: (text: string) => ({ width: text.length * LETTER_WIDTH }),
    fillText: (text: string, x: number, y: number) => written.push({ text, x, y }),
  } as unknown as CanvasRenderingContext2D;
  const axis = (title: string) =>
    ({ title, interval: { start: -0.6, end: 0.6 }, format: (value) => value.toFixed(1) }) as Axis3DModel;
  const chart = { axisX: axis('X'), axisY: axis('Z'), axisZ: axis('Y') } as Chart3DModel;

  for (let degrees = 0; degrees < 360; degrees += 3) {
    const camera = new PerspectiveCamera(35, 340 / 320, 0.1, 100);
    const angle = (degrees * Math.PI) / 180;
    camera.position.set(5.6 * Math.sin(angle), height, 5.6 * Math.cos(angle));
    camera.lookAt(0, 0, 0);
    camera.updateMatrixWorld();
    written = [];
    drawLabels(new Pen(context, stockThemeDark, 1), chart, camera, backWalls(camera));

    // Recorded positions are taken as text centers, so two texts collide below half their summed
    // widths: '0.2' and '-0.2' need (3 + 4) / 2 * 7 = 24.5 pixels.
    const covered = written.filter(({ text, x, y }, index) =>
      written.slice(index + 1).some(
        (other) =>
          Math.abs(other.x - x) < ((other.text.length + text.length) / 2) * LETTER_WIDTH &&
          Math.abs(other.y - y) < LINE_HEIGHT - 1, // positions are rounded
      ),
    );
    expect(covered).toEqual([]);
    // Crowded texts are omitted, so writing nothing would also pass the overlap check. This
    // assertion rules that out.
    expect(written.map(({ text }) => text)).toEqual(expect.arrayContaining(['X', 'Y', 'Z', '0.2', '-0.2']));
  }
});

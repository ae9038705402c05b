import { BufferGeometry, Float32BufferAttribute } from 'three';

/** Millimeters to the right and down, as seen when looking at the cylinder's X side. */
export type CylinderPoint = readonly [right: number, down: number];

const STEPS = 8;

/** A painted line with round ends and corners that lies on a cylinder about the Z axis. */
export function strokeOnCylinder(
  points: readonly CylinderPoint[],
  width: number,
  radius: number,
): BufferGeometry {
  const positions: number[] = [];
  const normals: number[] = [];
  const add = (right: number, down: number) => {
    const angle = -right / radius;
    positions.push(radius * Math.cos(angle), radius * Math.sin(angle), down);
    normals.push(Math.cos(angle), Math.sin(angle), 0);
  };
  const triangle = (...corners: CylinderPoint[]) => corners.forEach(([right, down]) => add(right, down));

  for (let index = 1; index < points.length; index++) {
    const [from, to] = [points[index - 1]!, points[index]!];
    const length = Math.hypot(to[0] - from[0], to[1] - from[1]);
    const along = [(to[0] - from[0]) / length, (to[1] - from[1]) / length] as const;
    const at = (distance: number, aside: number): CylinderPoint => [
      from[0] + along[0] * distance - along[1] * aside,
      from[1] + along[1] * distance + along[0] * aside,
    ];
    for (let step = 0; step < STEPS; step++) {
      const [start, end] = [(step * length) / STEPS, ((step + 1) * length) / STEPS];
      triangle(at(start, width / 2), at(end, width / 2), at(start, -width / 2));
      triangle(at(end, width / 2), at(end, -width / 2), at(start, -width / 2));
    }
  }
  for (const [right, down] of points) {
    const rim = (step: number): CylinderPoint => {
      const angle = (step / (2 * STEPS)) * 2 * Math.PI;
      return [right + (Math.cos(angle) * width) / 2, down - (Math.sin(angle) * width) / 2];
    };
    for (let step = 0; step < 2 * STEPS; step++) triangle([right, down], rim(step), rim(step + 1));
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geometry.setAttribute('normal', new Float32BufferAttribute(normals, 3));
  return geometry;
}

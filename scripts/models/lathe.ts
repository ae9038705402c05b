import { BufferGeometry, Float32BufferAttribute } from 'three';

/** Distance from the axis, and position along it. */
export type ProfilePoint = readonly [radius: number, z: number, rounding?: number];

interface Row {
  radius: number;
  z: number;
  normalRadius: number;
  normalZ: number;
}

const ARC_STEPS = 3;

/**
 * Rotates a profile around the Z axis. On the outside, the profile must run toward higher Z. Every corner is
 * rounded, because edges without a highlight look like paper.
 */
export function lathe(profile: readonly ProfilePoint[], segments: number, rounding = 0.6): BufferGeometry {
  const rows = roundProfile(profile, rounding);
  const positions: number[] = [];
  const normals: number[] = [];
  const index: number[] = [];
  for (const { radius, z, normalRadius, normalZ } of rows) {
    for (let step = 0; step <= segments; step++) {
      const angle = (step / segments) * 2 * Math.PI;
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      positions.push(radius * cos, radius * sin, z);
      normals.push(normalRadius * cos, normalRadius * sin, normalZ);
    }
  }
  for (let row = 0; row < rows.length - 1; row++) {
    for (let step = 0; step < segments; step++) {
      const here = row * (segments + 1) + step;
      const next = here + segments + 1;
      if (rows[row]!.radius > 0) index.push(here, here + 1, next);
      if (rows[row + 1]!.radius > 0) index.push(here + 1, next + 1, next);
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geometry.setAttribute('normal', new Float32BufferAttribute(normals, 3));
  return geometry.setIndex(index);
}

function roundProfile(profile: readonly ProfilePoint[], rounding: number): Row[] {
  const directions = profile.slice(1).map(([radius, z], index) => {
    const [fromRadius, fromZ] = profile[index]!;
    const length = Math.hypot(radius - fromRadius, z - fromZ);
    return { radius: (radius - fromRadius) / length, z: (z - fromZ) / length, length };
  });
  return profile.flatMap(([radius, z, wantedRounding = rounding], index) => {
    const before = directions[index - 1];
    const after = directions[index];
    if (!before || !after) {
      const only = (before ?? after)!;
      return [{ radius, z, normalRadius: only.z, normalZ: -only.radius }];
    }
    return roundCorner({ radius, z }, { before, after }, wantedRounding);
  });
}

interface Direction {
  radius: number;
  z: number;
  length: number;
}

function roundCorner(
  { radius, z }: { radius: number; z: number },
  { before, after }: { before: Direction; after: Direction },
  wantedRounding: number,
): Row[] {
  const turn = Math.atan2(
    before.radius * after.z - before.z * after.radius,
    before.radius * after.radius + before.z * after.z,
  );
  const reach = Math.tan(Math.abs(turn) / 2);
  const rounding = Math.min(wantedRounding, (0.45 * Math.min(before.length, after.length)) / reach);
  const startRadius = radius - before.radius * rounding * reach;
  const startZ = z - before.z * rounding * reach;
  const side = Math.sign(turn);
  const first = Math.atan2(-before.radius, before.z);
  const centerRadius = startRadius - side * rounding * Math.cos(first);
  const centerZ = startZ - side * rounding * Math.sin(first);
  return Array.from({ length: ARC_STEPS + 1 }, (_, step) => {
    const angle = first + (turn * step) / ARC_STEPS;
    const [normalRadius, normalZ] = [Math.cos(angle), Math.sin(angle)];
    return {
      radius: Math.max(0, centerRadius + side * rounding * normalRadius),
      z: centerZ + side * rounding * normalZ,
      normalRadius,
      normalZ,
    };
  });
}

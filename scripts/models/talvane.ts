// The instrument, in millimeters and in its own axes: X forward, Y starboard, Z down, the direction of its
// transducers.
import { Matrix4, type BufferGeometry } from 'three';
import type { Part } from './gltf-file';
import { lathe, type ProfilePoint } from './lathe';
import { blue, gold, lens, navy, polymer, rubber, signal, steel, titanium } from './materials';
import { strokeOnCylinder, type CylinderPoint } from './stroke-on-cylinder';

const BODY_RADIUS = 56;
const HEAD_RADIUS = 64;
const BEAM_ANGLE = (28 * Math.PI) / 180;
const BEAMS = 3;

/**
 * Moves a part that was built around the Z axis: tilts the part outward, and places it beside the
 * instrument's axis.
 */
function placed(
  geometry: BufferGeometry,
  { azimuth, distance, z, tilt = 0 }: { azimuth: number; distance: number; z: number; tilt?: number },
): BufferGeometry {
  const matrix = new Matrix4().makeRotationZ(azimuth);
  matrix.multiply(new Matrix4().makeTranslation(distance, 0, z));
  matrix.multiply(new Matrix4().makeRotationY(tilt));
  return geometry.clone().applyMatrix4(matrix);
}

function around(count: number, start: number, make: (azimuth: number) => Part[]): Part[] {
  return Array.from({ length: count }, (_, index) => start + (index / count) * 2 * Math.PI).flatMap(make);
}

function housing(): Part[] {
  const profile: ProfilePoint[] = [
    [0, -78],
    [50, -78, 1.5],
    [BODY_RADIUS, -74, 2],
    [BODY_RADIUS, 44],
  ];
  const screw = lathe(
    [
      [0, -81],
      [1.9, -81, 0.2],
      [1.9, -83, 0.2],
      [4, -83, 0.6],
      [4, -77],
    ],
    20,
  );
  const seal = (z: number): Part => ({
    material: rubber,
    geometry: lathe(
      [
        [BODY_RADIUS - 1, z - 0.8],
        [BODY_RADIUS + 0.25, z - 0.8, 0.5],
        [BODY_RADIUS + 0.25, z + 0.8, 0.5],
        [BODY_RADIUS - 1, z + 0.8],
      ],
      96,
    ),
  });
  return [
    { material: titanium, geometry: lathe(profile, 96) },
    seal(-56),
    seal(20),
    ...around(6, Math.PI / 6, (azimuth) => [
      { material: steel, geometry: placed(screw, { azimuth, distance: 41, z: 0 }) },
    ]),
  ];
}

function connector(): Part[] {
  const thread = Array.from({ length: 7 }, (_, turn): ProfilePoint[] => [
    [11.4, -87.5 - turn * 2, 0.2],
    [12.2, -88.5 - turn * 2, 0.2],
  ]).flat();
  const barrel: ProfilePoint[] = [
    [8.6, -97],
    [8.6, -103, 0.3],
    [11.4, -103, 0.8],
    ...thread.toReversed(),
    [11.4, -86, 0.3],
    [17, -86, 1.2],
    [17, -77],
  ];
  const pin = lathe(
    [
      [0, -102],
      [1, -102, 0.5],
      [1, -96],
    ],
    10,
  );
  const insert = lathe(
    [
      [0, -97.5],
      [9, -97.5],
    ],
    32,
  );
  return [
    { material: titanium, geometry: lathe(barrel, 48, 0.4) },
    { material: rubber, geometry: insert },
    { material: gold, geometry: pin },
    ...around(7, 0, (azimuth) => [
      { material: gold, geometry: placed(pin, { azimuth, distance: 5.6, z: 0 }) },
    ]),
  ];
}

function head(): Part[] {
  const cone = (radius: number) => 54 + (HEAD_RADIUS - radius) * Math.tan(BEAM_ANGLE);
  const profile: ProfilePoint[] = [
    [BODY_RADIUS - 2, 40],
    [HEAD_RADIUS - 2.5, 40, 1.5],
    [HEAD_RADIUS, 42.5, 1.5],
    [HEAD_RADIUS, 54, 3],
    [14, cone(14), 6],
    [0, cone(14) + 1],
  ];
  const bolt = lathe(
    [
      [4, -1],
      [4, 0.9, 0.7],
      [1.9, 0.9, 0.2],
      [1.9, -0.4, 0.2],
      [0, -0.4],
    ],
    16,
  );
  const cup = lathe(
    [
      [25.5, -14],
      [25.5, 6.5, 2.6],
      [20.2, 6.5, 1.8],
      [20.2, 3],
    ],
    64,
  );
  const face = lathe(
    [
      [21, 3.6],
      [19, 4.6, 6],
      [10, 5.6, 20],
      [0, 5.8],
    ],
    64,
  );
  const center = lathe(
    [
      [7.5, 70],
      [7.5, 86, 1.4],
      [5.6, 86, 0.6],
      [5.6, 85],
    ],
    32,
  );
  const eye = lathe(
    [
      [6, 85],
      [3, 85.9, 6],
      [0, 86],
    ],
    32,
  );
  const distance = 33;
  const onBeam = (azimuth: number) => ({ azimuth, distance, z: cone(distance), tilt: BEAM_ANGLE });
  return [
    { material: polymer, geometry: lathe(profile, 96) },
    { material: polymer, geometry: center },
    { material: lens, geometry: eye },
    ...around(8, Math.PI / 8, (azimuth) => [
      {
        material: steel,
        geometry: placed(bolt, { azimuth, distance: HEAD_RADIUS, z: 48.3, tilt: Math.PI / 2 }),
      },
    ]),
    ...around(BEAMS, 0, (azimuth) => [
      { material: rubber, geometry: placed(cup, onBeam(azimuth)) },
      { material: lens, geometry: placed(face, onBeam(azimuth)) },
    ]),
  ];
}

/** On the side that faces forward: the maker's sign, and a line that marks the X axis. */
function marks(): Part[] {
  const on = (points: readonly CylinderPoint[], width: number, radius = BODY_RADIUS) =>
    strokeOnCylinder(points, width, radius + 0.12);
  const unit = 1.5;
  const sign = (points: readonly [number, number][]) =>
    points.map(([right, down]): CylinderPoint => [(right - 12.5) * unit, -18 + (down - 12) * unit]);
  return [
    {
      material: navy,
      geometry: on(
        sign([
          [6, 4],
          [6, 20],
        ]),
        3 * unit,
      ),
    },
    {
      material: blue,
      geometry: on(
        sign([
          [18.5, 4],
          [10, 12],
          [18.5, 20],
        ]),
        3 * unit,
      ),
    },
    {
      material: signal,
      geometry: on(
        [
          [0, 26],
          [0, 36],
        ],
        3,
      ),
    },
  ];
}

export function talvane(): Part[] {
  return [...housing(), ...connector(), ...head(), ...marks()];
}

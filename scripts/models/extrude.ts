import { BufferGeometry, ExtrudeGeometry, Float32BufferAttribute, Vector3, type Shape } from 'three';

const CREASE = Math.cos(0.6);
const BEVEL_SEGMENTS = 3;

/** A plate with rounded edges, centered at Z 0. */
export function extrude(shape: Shape, thickness: number, bevel: number): BufferGeometry {
  const geometry = new ExtrudeGeometry(shape, {
    depth: thickness - 2 * bevel,
    bevelThickness: bevel,
    bevelSize: bevel,
    bevelOffset: -bevel,
    bevelSegments: BEVEL_SEGMENTS,
    curveSegments: 32,
  });
  return smoothed(geometry.translate(0, 0, bevel - thickness / 2));
}

/** Smooths the shading between neighboring faces. Larger faces have more influence, so that flat faces stay flat. */
function smoothed(geometry: BufferGeometry): BufferGeometry {
  const position = geometry.getAttribute('position');
  const corners = Array.from({ length: position.count }, (_, index) =>
    new Vector3().fromBufferAttribute(position, index),
  );
  const faces = Array.from({ length: corners.length / 3 }, (_, face) => {
    const [a, b, c] = corners.slice(3 * face, 3 * face + 3) as [Vector3, Vector3, Vector3];
    return b.clone().sub(a).cross(c.clone().sub(a));
  });
  const place = ({ x, y, z }: Vector3) => [x, y, z].map((value) => Math.round(value * 1000)).join();
  const facesAt = new Map<string, Vector3[]>();
  corners.forEach((corner, index) => {
    const key = place(corner);
    const list = facesAt.get(key) ?? [];
    list.push(faces[Math.floor(index / 3)]!);
    facesAt.set(key, list);
  });
  const normals = corners.flatMap((corner, index) => {
    const ownFace = faces[Math.floor(index / 3)]!;
    const isSmooth = (face: Vector3) => face.dot(ownFace) >= CREASE * face.length() * ownFace.length();
    const sum = new Vector3();
    for (const face of facesAt.get(place(corner))!) if (isSmooth(face)) sum.add(face);
    return sum.normalize().toArray();
  });
  geometry.setAttribute('normal', new Float32BufferAttribute(normals, 3));
  return geometry;
}

import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { Box3, Vector3, type BufferGeometry } from 'three';
import { mergeGeometries, mergeVertices } from 'three/examples/jsm/utils/BufferGeometryUtils.js';

export interface Material {
  name: string;
  /** CSS color in the form "#rrggbb". */
  color: string;
  metallic: number;
  roughness: number;
}

export interface Part {
  material: Material;
  geometry: BufferGeometry;
}

const SHORT = 5122;
const UNSIGNED_SHORT = 5123;
const UNSIGNED_INT = 5125;
/** Bytes of a position or normal: three 16-bit numbers, and 2 bytes of padding for the alignment. */
const STRIDE = 8;

/**
 * Writes a model as `<file>.gltf` and its data as `<file>.bin`. The center of the model becomes the origin,
 * around which the viewer rotates the model. Each material has one mesh, so that few draw calls are needed.
 */
export function writeModel(file: string, parts: readonly Part[]): void {
  const materials = [...new Set(parts.map(({ material }) => material))];
  const meshes = materials.map((material) => mergeParts(parts.filter((part) => part.material === material)));
  const bounds = new Box3();
  for (const mesh of meshes) {
    mesh.computeBoundingBox();
    bounds.union(mesh.boundingBox!);
  }
  const center = bounds.getCenter(new Vector3());
  const size = bounds.getSize(new Vector3());
  const scale = Math.max(size.x, size.y, size.z) / 2;

  const chunks: Uint8Array[] = [];
  const bufferViews: object[] = [];
  const accessors: object[] = [];
  let byteLength = 0;
  const store = (data: Uint8Array, accessor: object, view: object): number => {
    bufferViews.push({ buffer: 0, byteOffset: byteLength, byteLength: data.length, ...view });
    accessors.push({ bufferView: bufferViews.length - 1, ...accessor });
    const padded = new Uint8Array(Math.ceil(data.length / 4) * 4);
    padded.set(data);
    chunks.push(padded);
    byteLength += padded.length;
    return accessors.length - 1;
  };

  const primitives = meshes.map((mesh, material) => {
    const position = mesh.getAttribute('position');
    const normal = mesh.getAttribute('normal');
    const { count } = position;
    const places = toShorts(
      count,
      (index, axis) => (position.getComponent(index, axis) - center.getComponent(axis)) / scale,
    );
    const directions = toShorts(count, (index, axis) => normal.getComponent(index, axis));
    const vector = { componentType: SHORT, normalized: true, count, type: 'VEC3' };
    const isSmall = count < 65_536;
    const index = (isSmall ? Uint16Array : Uint32Array).from(mesh.index!.array);
    return {
      material,
      attributes: {
        POSITION: store(
          places.bytes,
          { ...vector, min: places.min, max: places.max },
          { byteStride: STRIDE, target: 34962 },
        ),
        NORMAL: store(directions.bytes, vector, { byteStride: STRIDE, target: 34962 }),
      },
      indices: store(
        new Uint8Array(index.buffer),
        { componentType: isSmall ? UNSIGNED_SHORT : UNSIGNED_INT, count: index.length, type: 'SCALAR' },
        { target: 34963 },
      ),
    };
  });

  mkdirSync(path.dirname(file), { recursive: true });
  writeFileSync(`${file}.bin`, Buffer.concat(chunks));
  const gltf = {
    asset: { version: '2.0' },
    extensionsUsed: ['KHR_mesh_quantization'],
    extensionsRequired: ['KHR_mesh_quantization'],
    scene: 0,
    scenes: [{ nodes: [0] }],
    nodes: [{ mesh: 0, scale: [scale, scale, scale] }],
    meshes: [{ primitives }],
    materials: materials.map(toGltfMaterial),
    accessors,
    bufferViews,
    buffers: [{ uri: `${path.basename(file)}.bin`, byteLength }],
  };
  writeFileSync(`${file}.gltf`, JSON.stringify(gltf));
  const triangles = meshes.reduce((sum, mesh) => sum + mesh.index!.count / 3, 0);
  console.log(`${file}.gltf: ${triangles} triangles, ${Math.round(byteLength / 1024)} KiB`);
}

function mergeParts(parts: readonly Part[]): BufferGeometry {
  const geometries = parts.map(({ geometry }) => {
    const bare = geometry.index ? geometry.toNonIndexed() : geometry.clone();
    for (const name of Object.keys(bare.attributes)) {
      if (name !== 'position' && name !== 'normal') bare.deleteAttribute(name);
    }
    return bare;
  });
  return mergeVertices(mergeGeometries(geometries), 1e-3);
}

function toShorts(count: number, valueOf: (index: number, axis: number) => number) {
  const data = new Int16Array((count * STRIDE) / 2);
  const min = [Infinity, Infinity, Infinity];
  const max = [-Infinity, -Infinity, -Infinity];
  for (let index = 0; index < count; index++) {
    for (let axis = 0; axis < 3; axis++) {
      const value = Math.round(Math.max(-1, Math.min(1, valueOf(index, axis))) * 32_767);
      data[(index * STRIDE) / 2 + axis] = value;
      min[axis] = Math.min(min[axis]!, value);
      max[axis] = Math.max(max[axis]!, value);
    }
  }
  return { bytes: new Uint8Array(data.buffer), min, max };
}

/** glTF expects linear color values, but CSS colors are gamma-encoded (sRGB). */
function toGltfMaterial({ name, color, metallic, roughness }: Material): object {
  const channels = [1, 3, 5].map((at) => {
    const value = parseInt(color.slice(at, at + 2), 16) / 255;
    const linear = value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
    return Number(linear.toFixed(4));
  });
  return {
    name,
    pbrMetallicRoughness: {
      baseColorFactor: [...channels, 1],
      metallicFactor: metallic,
      roughnessFactor: roughness,
    },
  };
}

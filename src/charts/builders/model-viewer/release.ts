import { Mesh, Texture, type Material, type Object3D } from 'three';

/**
 * Disposes a node tree and frees its GPU memory, except for the shaders: they are slow to compile, and the next tree
 * uses the same ones. They are freed with the renderer.
 */
export function release(tree: Object3D): void {
  tree.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    node.geometry.dispose();
    for (const material of [node.material].flat() as Material[]) {
      for (const value of Object.values(material)) if (value instanceof Texture) value.dispose();
    }
  });
  tree.removeFromParent();
  tree.clear();
}

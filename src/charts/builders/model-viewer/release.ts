import { Mesh, Texture, type Material, type Object3D } from 'three';

/**
 * Takes a tree of nodes apart and gives back what it held on the GPU, but for its few shaders: the next tree has the same,
 * and they take long to make. They end with their renderer.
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

import type { Material } from './gltf-file';

export const titanium: Material = { name: 'Titanium', color: '#c9c8c4', metallic: 1, roughness: 0.34 };
export const steel: Material = { name: 'Steel', color: '#dfe1e3', metallic: 1, roughness: 0.2 };
export const gold: Material = { name: 'Gold', color: '#f0c060', metallic: 1, roughness: 0.25 };
export const polymer: Material = { name: 'Polymer', color: '#26292d', metallic: 0, roughness: 0.42 };
export const rubber: Material = { name: 'Rubber', color: '#15171a', metallic: 0, roughness: 0.75 };
export const lens: Material = { name: 'Lens', color: '#1f74c4', metallic: 0, roughness: 0.16 };
export const signal: Material = { name: 'Signal', color: '#f08a1d', metallic: 0, roughness: 0.5 };
export const navy: Material = { name: 'Navy', color: '#002d73', metallic: 0, roughness: 0.5 };
export const blue: Material = { name: 'Blue', color: '#2374cc', metallic: 0, roughness: 0.5 };
export const red: Material = { name: 'Red', color: '#c8281e', metallic: 0, roughness: 0.28 };

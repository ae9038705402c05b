import { expect, it } from 'vitest';
import { createBillOfMaterials } from '../scripts/bill-of-materials';

it('names every package that ships with the application, and none that only builds or tests it', () => {
  const document = JSON.stringify(createBillOfMaterials());
  const names = ['vue', 'quasar', 'ws', '%40vue/reactivity', 'serialport', 'vite', 'typescript', 'vitest'];
  const listed = names.filter((name) => document.includes(`"pkg:npm/${name}@`));
  expect(listed).toEqual(['vue', 'quasar', 'ws', '%40vue/reactivity', 'serialport']);
});

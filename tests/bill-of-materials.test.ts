import { expect, it } from 'vitest';
import { createBillOfMaterials } from '../scripts/bill-of-materials';

it('lists every package that ships with the application, but none that is only for building or testing', () => {
  const document = JSON.stringify(createBillOfMaterials());
  const names = ['vue', 'quasar', 'ws', '%40vue/reactivity', 'serialport', 'vite', 'typescript', 'vitest'];
  const listed = names.filter((name) => document.includes(`"pkg:npm/${name}@`));
  expect(listed).toEqual(['vue', 'quasar', 'ws', '%40vue/reactivity', 'serialport']);
});

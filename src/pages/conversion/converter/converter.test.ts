// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { mountInApp } from '../../../../tests/ui/mount';
import { defaultConversionConfig, type FileMeta } from '../../../conversion/page-side';
import { configurationTree } from './configuration-tree';
import DatasetSelector from './DatasetSelector.vue';
import { findSizeProblem, pressureSeries, rangeFraction } from './recording-view';
import StringDataViewer from './StringDataViewer.vue';

it('selects every record type of a new list, and then follows the checkboxes', async () => {
  const modelValue = [192, 150, 210].map((value) => ({ value, label: `Kind ${value}` }));
  const selector = mountInApp(DatasetSelector, { props: { modelValue } });
  const boxes = selector.findAll('.q-checkbox');
  await boxes[2].trigger('click');
  await boxes[0].trigger('click');
  expect(selector.emitted('idSelection')).toEqual([[[192, 150, 210]], [[192, 210]], [[]]]);
  expect(selector.emitted('selectAllChanged')).toEqual([[true], [false]]);
});

it.each([
  ['', false, [true, 'The recording contains no configuration']],
  ['', true, [true, undefined]], // not loaded yet
  ['GETID,"Talvane1000"\r\n', false, [false, undefined]],
])('shows only a configuration that exists: %j', (modelValue, disable, expected) => {
  const viewer = mountInApp(StringDataViewer, { props: { modelValue, disable } });
  const button = viewer.find('button');
  expect([button.element.disabled, button.attributes('aria-description')]).toEqual(expected);
});

it('orders the pressure by time and spans the whole recording', () => {
  const [first, second, third, fourth] = [1, 2, 3, 4].map((time) => new Date(time)) as [
    Date,
    Date,
    Date,
    Date,
  ];
  const meta = (from: Date, to: Date) =>
    ({
      pressureData: [
        [third, 3],
        [second, 2],
      ],
      range: [from, to],
    }) as unknown as FileMeta;
  expect(pressureSeries(meta(second, third))).toEqual([
    [second, 2],
    [third, 3],
  ]);
  expect(pressureSeries(meta(first, fourth)).map(([, value]) => value)).toEqual([NaN, 2, 3, NaN]);
  expect(pressureSeries({ ...meta(first, fourth), pressureData: [] })).toEqual([]);
});

it.each([
  ['one CSV file of any size', { validDatasetIds: [1], includeUnitsFile: false }, 1, undefined],
  ['one CSV file with its units', { validDatasetIds: [1] }, 1, 'unitsFile'],
  ['a zip of a third', { validDatasetIds: [1, 2] }, 0.33, undefined],
  ['a zip of two fifths', { validDatasetIds: [1, 2] }, 0.4, 'output'],
  ['a MAT-file', { validDatasetIds: [1], outputFormat: 'Matlab', includeUnitsFile: false }, 1, 'output'],
] as const)('%s', (_what, changes, fraction, problem) => {
  const config = { ...defaultConversionConfig, ...changes, validDatasetIds: [...changes.validDatasetIds] };
  const chosen = [new Date(0), new Date(1000 * fraction)];
  expect(findSizeProblem(config, 1e9, rangeFraction(chosen, [new Date(0), new Date(1000)]))).toBe(problem);
});

it('creates a tree of the configuration, with separate nodes for a repeated command', () => {
  const tree = configurationTree('ID,STR="<b>, port",SN=7\r\nGETX,A=1\r\nGETX,A=2\r\n');
  expect(tree.map(({ key, label }) => [key, label])).toEqual([
    ['ID', 'ID'],
    ['GETX', 'GETX'],
    ['GETX 1', 'GETX'],
  ]);
  expect(tree[0].children).toMatchObject([{ label: 'STR="<b>, port"' }, { label: 'SN=7' }]);
});

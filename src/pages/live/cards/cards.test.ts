// @vitest-environment happy-dom
import { createPinia } from 'pinia';
import { describe, expect, it } from 'vitest';
import type { Component } from 'vue';
import {
  buildAdcp,
  buildBottomTrack,
  buildCurrentProfile,
  withWrongDataChecksum,
} from '../../../../tests/instrument/records';
import { batchOf, newestOf } from '../../../../tests/live/card-data';
import { mountInApp } from '../../../../tests/ui/mount';
import AdcpDataCard from './AdcpDataCard.vue';
import CurrentProfileCard from '../../shared/profile/CurrentProfileCard.vue';
import StringDataCard from './StringDataCard.vue';
import TrackDataCard from './TrackDataCard.vue';

/** The card's rows: label, values and unit. */
function rowsOf(card: Component, props: Record<string, unknown>): string[] {
  const wrapper = mountInApp(card, { props, plugins: [createPinia()] });
  return wrapper.findAll('.k-value').map((row) =>
    [row.find('.label'), ...row.findAll('.value'), row.find('.unit')]
      .map((part) => part.text())
      .join(' ')
      .trim(),
  );
}

it('shows the newest track of a batch, and marks invalid values', () => {
  const newest = buildBottomTrack({ velocity: [1, null, 3], temperature: null });
  const td = batchOf('BottomTrackData', buildBottomTrack(), newest);
  const card = mountInApp(TrackDataCard, {
    props: { td, trackType: 'Bottom', showTitle: true },
    plugins: [createPinia()],
  });
  expect(card.text()).toContain('Bottom Track');
  const velocity = card.findAll('.k-value')[4];
  expect(velocity.findAll('.value').map((value) => [value.text(), value.classes('bg-nok')])).toEqual([
    ['1.00', false],
    ['-32.77', true],
    ['3.00', false],
  ]);
  expect(card.findAll('.bg-nok').map((value) => value.text())).toEqual(['-32.77', '0.00']);
});

it('marks a damaged record', () => {
  const textOf = (record: Uint8Array) =>
    mountInApp(TrackDataCard, {
      props: { td: batchOf('BottomTrackData', record) },
      plugins: [createPinia()],
    }).text();
  expect(textOf(withWrongDataChecksum(buildBottomTrack()))).toContain('Checksum failed');
  expect(textOf(buildBottomTrack())).not.toContain('Checksum failed');
});

describe('profile cards', () => {
  const velocityData = [0, 10, 20].map((start) => [0, 1, 2, 3].map((cell) => start + cell)) as never;
  const layout = { velocityData, cellSize: 0.2, blankingDistance: 0.1 };
  const adcp = (coordinateSystem: 'ENU' | 'Beam') =>
    newestOf('AdcpData', buildAdcp({ ...layout, coordinateSystem }));

  it('choose a cell by the depth of the line on the dashboard', () => {
    expect(rowsOf(AdcpDataCard, { adcp: adcp('ENU'), yPos: 0.7 })).toEqual(
      expect.arrayContaining(['Values at 0.7 m X Y Z', 'Velocity ENU 3.0 13.0 23.0 m/s']),
    );
    expect(rowsOf(AdcpDataCard, { adcp: adcp('Beam'), yPos: 0.5 })).toEqual(
      expect.arrayContaining(['Values in cell 2 B1 B2 B3', 'Velocity Beam 2.0 12.0 22.0 m/s']),
    );
  });

  it('show that a cell does not exist', () => {
    const inBeams = rowsOf(AdcpDataCard, { adcp: adcp('Beam') });
    expect(inBeams).toEqual(
      expect.arrayContaining(['Values in cell 5 B1 B2 B3', 'Velocity Beam -- -- -- m/s']),
    );
    const cp = newestOf('CurrentProfileData', buildCurrentProfile(layout));
    const tooDeep = rowsOf(CurrentProfileCard, { cp });
    expect(tooDeep).toContain('Values at 2 m X Y Z');
    expect(tooDeep.join()).not.toMatch(/velocity|Amplitude|Correlation/);
  });

  it('repeat the beam names above amplitude and correlation if the velocities are along the axes', () => {
    const cp = newestOf('CurrentProfileData', buildCurrentProfile({ ...layout, cellSize: 1 }));
    expect(rowsOf(CurrentProfileCard, { cp }).slice(0, 5)).toEqual([
      'Values at 2 m X Y Z',
      'Vehicle velocity 1.0 11.0 21.0 m/s',
      'Values in cell 1 B1 B2 B3',
      'Amplitude 60.0 60.0 60.0 db/#',
      'Correlation 90.0 90.0 90.0 %',
    ]);
  });
});

it('keeps the configuration text until a new one arrives', async () => {
  const card = mountInApp(StringDataCard, {
    props: { sd: { string: 'ID,STR="Talvane",SN=1\r\nGETETH,PASSWORD="x1"\r\n' } },
  });
  await card.setProps({ sd: { string: '' } });
  expect(card.findAll('summary').map((line) => line.text())).toEqual(['ID', 'GETETH']);
  expect(card.find('details').attributes('open')).toBeDefined();
  expect(card.text()).not.toContain('x1');
});

// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { effectScope, nextTick } from 'vue';
import { useMissionCommands } from '../../src/pages/shell/control-bar/mission-commands';
import { inFastTime } from '../device/application';
import { openSetup } from './setup-connection';

// Drives the mission commands against a simulated instrument that is really measuring, in one
// continuous sequence: start, two refused values, valid values, stop. Taking the commands or the
// notices also empties them, so each check sees only what came since the last one.
test('a running mission gets the changed values, and only successful changes count as applied', async () => {
  const open = await openSetup();
  const { configuration } = open.setup;
  const scope = effectScope();
  const { state, send } = scope.run(useMissionCommands)!;
  await inFastTime(open.store.start());
  await nextTick();
  expect([state.useWaterTrack, state.waterTrackMode]).toEqual([true, 'Fixed']);
  open.takeCommands();

  state.waterTrackMode = 'Estimated current';
  state.isWaterTrackChanged = true;
  // Neither value reaches the instrument, and the changed flag stays set. That flag is why the
  // later `send` still includes the water track, although only the navigation flag is set again.
  for (const refused of [null, 12]) {
    configuration.updateCurrentX.value = refused;
    await inFastTime(send());
    expect([open.takeCommands(), open.notices.splice(0).at(-1)]).toEqual([
      [],
      'Failed to update water track',
    ]);
  }
  expect([state.isWaterTrackChanged, configuration.updateCurrentX.value]).toEqual([true, 12]);
  expect(configuration.updateWtMode).toBe('Fixed');

  configuration.updateCurrentX.value = 1.5;
  state.useWaterTrack = false;
  state.isNavigationChanged = true;
  await inFastTime(send());
  await inFastTime(open.store.stop());
  // Stopping adds commands of its own, so only the first two are compared.
  expect(open.takeCommands().slice(0, 2)).toEqual([
    'APPLYNAV,USEWT="OFF"',
    'UPDATEWT,MODE="ESTCUR",CURX=1.5,CURY=0,CURZ=0',
  ]);
  expect([configuration.updateWtMode, configuration.updateCurrentX.value]).toEqual(['Estimated current', 0]);
  expect([state.isNavigationChanged, state.isWaterTrackChanged]).toEqual([false, false]);
  scope.stop();
  await open.stop();
});

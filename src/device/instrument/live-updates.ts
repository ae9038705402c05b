import { genericLog, LogMap, reportFailure } from '../../core';
import type { Instrument } from './instrument';

type UpdateOf<
  Name extends 'updateWaterTrack' | 'updatePosition' | 'applyNav' | 'applyAhrs' | 'generateBottomTrack',
> = Parameters<Instrument[Name]>[0];

/**
 * Changes that are possible during a measurement. Success is logged and shown to the user. It only means
 * that the line was written, since no reply is read.
 */
export function createLiveUpdates(requireInstrument: () => Instrument) {
  async function write(
    operation: (instrument: Instrument) => Promise<true>,
    failure: string,
    notice?: string,
    text = notice,
  ): Promise<true | undefined> {
    const instrument = requireInstrument();
    try {
      await operation(instrument);
    } catch (error) {
      await reportFailure(error, { code: LogMap.COMMAND_ERROR, message: failure });
      return undefined;
    }
    if (text) {
      void genericLog(text, {
        level: 'INFO',
        code: LogMap.COMMAND_OK,
        notifyUser: true,
        notifyOptions: { message: notice },
      });
    }
    return true;
  }

  return {
    updateWaterTrack: (settings: UpdateOf<'updateWaterTrack'>) =>
      write(
        (instrument) => instrument.updateWaterTrack(settings),
        'Failed to update water track',
        'Updated water track',
        `Updated water track: mode ${settings.mode}|x ${settings.currentX}|y ${settings.currentY}|z ${settings.currentZ}`,
      ),
    updatePosition: (position: UpdateOf<'updatePosition'>) => {
      const { x, y, dx, dy, latitude, longitude } = position;
      return write(
        (instrument) => instrument.updatePosition(position),
        'Failed to update position',
        'Updated position',
        `Updated position: x ${x}|y ${y}|dx ${dx}|dy ${dy}|lat ${latitude}|lon ${longitude}|`,
      );
    },
    applyTag: (name: string, { addToLog = false } = {}) =>
      write(
        (instrument) => instrument.applyTag(name),
        'Failed to apply tag',
        addToLog ? `Applied tag ${name}` : undefined,
      ),
    applyNav: (useWaterTrack: UpdateOf<'applyNav'>) =>
      write(
        (instrument) => instrument.applyNav(useWaterTrack),
        'Failed to apply NAV',
        `Applied NAV ${useWaterTrack}`,
      ),
    applyAhrs: (type: UpdateOf<'applyAhrs'>) =>
      write((instrument) => instrument.applyAhrs(type), 'Failed to apply AHRS', `Applied AHRS ${type}`),
    generateBottomTrack: (state: UpdateOf<'generateBottomTrack'>) =>
      write(
        (instrument) => instrument.generateBottomTrack(state),
        'Failed to generate valid bottom track signal',
        `Bottom Track simulation ${state}`,
      ),
  };
}

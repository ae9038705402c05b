import { FIRMWARE_ADCP, getFirmwareSupport, type InstrumentStore, type RecordClassName } from '../../device';
import type { OverlayMessage } from '../../ui';

export interface PageDisabledStatus {
  isPageDisabled: boolean;
  disabledMessage: OverlayMessage;
  /** The page's tab is disabled too. */
  isTabDisabled?: boolean;
}

export interface PageContext {
  instrument: InstrumentStore;
  isStreaming: boolean;
  /** The reason why no measurement can start now. */
  blocker?: string;
  hasRecords: (className: RecordClassName) => boolean;
}

export const enabled = (): PageDisabledStatus => ({ isPageDisabled: false, disabledMessage: [] });

export const disabled = (...message: OverlayMessage): PageDisabledStatus => ({
  isPageDisabled: true,
  disabledMessage: message,
});

interface ProfilePage {
  nothingShown: string;
  nothingShownYet: string;
  intervalMessage: string[];
  streamMessage: string[];
  startMessage: string;
  isStreamEnabled: boolean | undefined;
  canStart: boolean;
}

/** The common rules of the two profile pages. */
function profileStatus({ instrument }: PageContext, page: ProfilePage): PageDisabledStatus {
  const { isShowingData } = instrument;
  if (!isShowingData && page.isStreamEnabled === true && page.canStart) return disabled(page.startMessage);

  const interval: unknown = instrument.currentProfileInterval; // not a number if the form field is empty
  const blocks: OverlayMessage = [];
  if (interval === 0 || interval === '') blocks.push(page.intervalMessage);
  if (page.isStreamEnabled === false) blocks.push(page.streamMessage);
  const heading = isShowingData ? [] : [page.nothingShown];
  const message = [...heading, ...blocks];
  return {
    isPageDisabled: blocks.length > 0,
    disabledMessage: message.length > 0 ? message : [page.nothingShownYet],
  };
}

function currentProfile(context: PageContext): PageDisabledStatus {
  const { instrument, hasRecords } = context;
  const hasProfiles = instrument.isShowingData && hasRecords('CurrentProfileData');
  if (hasProfiles) return { ...enabled(), isTabDisabled: false };
  return profileStatus(context, {
    nothingShown: 'No current profile data may be displayed.',
    nothingShownYet: 'No current profile data may be displayed. ',
    intervalMessage: [
      'In configuration setup:',
      '-> Trigger settings,',
      '-> set Current Profile interleave ratio to 2 or higher to view current profile data.',
    ],
    streamMessage: [
      'In configuration setup:',
      '-> Current profile,',
      '-> check Current profile data stream.',
    ],
    startMessage: 'Start instrument or select file playback to view current profile data.',
    isStreamEnabled: instrument.currentProfileEnabled,
    canStart: Number(instrument.currentProfileInterval) > 1,
  });
}

function adcp(context: PageContext): PageDisabledStatus {
  const { instrument, hasRecords } = context;
  if (instrument.isShowingData && hasRecords('AdcpData')) return { ...enabled(), isTabDisabled: false };
  if (!getFirmwareSupport(instrument.fwVersion).supportsAdcp) {
    const tooOld = `ADCP requires firmware version ${FIRMWARE_ADCP.fwString} or newer.`;
    return { ...disabled(instrument.whyFirmwareUnknown ?? tooOld), isTabDisabled: true };
  }
  const status = profileStatus(context, {
    nothingShown: 'No ADCP data may be displayed.',
    nothingShownYet: 'No ADCP data may be displayed.',
    intervalMessage: [
      'In configuration setup:',
      '-> Trigger settings,',
      '-> set Current Profile interleave ratio to 2 or higher to view ADCP data.',
    ],
    streamMessage: ['In configuration setup:', '-> ADCP settings,', '-> check ADCP data stream.'],
    startMessage: 'Start instrument or select file playback to view ADCP data.',
    isStreamEnabled: instrument.adcpEnabled,
    canStart: true,
  });
  return { ...status, isTabDisabled: false }; // the firmware may have been unknown before
}

function ins({ instrument, hasRecords }: PageContext): PageDisabledStatus {
  if (hasRecords('InsDataV2')) return { ...enabled(), isTabDisabled: false };
  const blocks: OverlayMessage = [];
  if (instrument.instrumentMode !== 'NAV') {
    blocks.push([
      'In configuration setup:',
      '-> Instrument settings,',
      "-> set 'Instrument mode' to 'Navigation'.",
    ]);
  }
  if (!instrument.navEnabled) {
    blocks.push(['In configuration setup:', '-> INS settings,', "-> check 'INS data stream'."]);
  }
  if (blocks.length > 0) return disabled(...blocks);
  return {
    isPageDisabled: false,
    disabledMessage: instrument.isShowingData ? ['No INS data may be displayed.'] : [],
  };
}

function spectrum({ instrument, isStreaming, blocker, hasRecords }: PageContext): PageDisabledStatus {
  if (blocker) return disabled(`${blocker}. You can start diagnostics when this has ended.`);
  const isDiagnosing =
    instrument.isStreamingSpectrum || instrument.isStreamingNoiseTest || hasRecords('SpectrumDataV3');
  return isStreaming && !isDiagnosing ? disabled('Stop the instrument to start diagnostics.') : enabled();
}

function onlineCalibration({ instrument, isStreaming, blocker }: PageContext): PageDisabledStatus {
  if (blocker) return disabled(`${blocker}. You can start the compass calibration when this has ended.`);
  if (instrument.connectionType === 'FILE') {
    return disabled('Compass calibration not possible for file connection.');
  }
  return isStreaming && !instrument.isFieldCalibrating
    ? disabled('Stop the instrument to start compass calibration.')
    : enabled();
}

/** Pages whose rules are more complex than a list of conditions. */
export const complexRules = { currentProfile, adcp, ins, spectrum, onlineCalibration };

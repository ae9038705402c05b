import { shallowRef } from 'vue';

/**
 * What the logger, the stores and the page rules want to know of the connection, the instrument and
 * its firmware. The device side hands itself in at start-up; its stores have these members already.
 * Everything that changes is reactive.
 */
export interface InstrumentFacts {
  readonly instrumentStore: InstrumentStoreFacts;
  readonly connectionStore: ConnectionStoreFacts;
  readonly getFirmwareSupport: (version: FirmwareFacts | null | undefined) => FirmwareSupportFacts;
  /** The firmware that this version of the application was made for. */
  readonly recommendedFirmware: FirmwareFacts;
  /** The first firmware with ADCP. */
  readonly adcpFirmware: FirmwareFacts;
}

export interface InstrumentStoreFacts {
  readonly instrument: CurrentInstrumentFacts | null | undefined;
  readonly fwVersion: FirmwareFacts | null | undefined;
  readonly isInstrumentConnected: boolean;
  readonly connectionType: string | null | undefined;
  readonly isStreaming: boolean | null;
  readonly isStreamingSpectrum: boolean;
  readonly isStreamingNoiseTest: boolean;
  readonly isStreamingNav: boolean;
  readonly isStreamingCurrentProfile: boolean;
  readonly isFieldCalibrating: boolean;
  readonly instrumentMode: unknown;
  readonly navEnabled: boolean;
  /** These three are absent until their settings have been read. */
  readonly adcpEnabled: boolean | undefined;
  readonly currentProfileEnabled: boolean | undefined;
  readonly currentProfileInterval: unknown;
}

export interface CurrentInstrumentFacts {
  readonly id: { readonly instrumentName?: string; readonly serialNumber?: number };
  readonly fwVersion?: object | null;
  readonly hwVersion?: object | null;
  readonly config: Readonly<Record<string, Readonly<Record<string, unknown>> | undefined>>;
  readonly dataNew: {
    /** Records per class since the last reset. */
    readRawCounts(): ReadonlyMap<string, { readonly count: number }>;
  };
}

export interface ConnectionStoreFacts {
  readonly isConnected: boolean;
  readonly isReconnecting: boolean;
  readonly isCommandLineOnly: boolean;
  readonly isDataConnection: boolean;
  readonly activeConnection: { readonly type: string } | null;
  readonly connectionOptions: { readonly type?: string | null; readonly options?: object };
  /** Copies of what the command link carries, secrets masked on the writing side. */
  readonly device: { getEchoWriter(): LinkCopy; getMainReadStream(): LinkCopy } | null;
}

export interface LinkCopy {
  readonly readStream: ReadableStream<Uint8Array>;
}

export interface FirmwareFacts {
  readonly fwString: string;
  readonly fwMajorVersion: number;
  readonly fwMinorVersion: number;
  readonly fwPatchVersion: number;
  readonly fwBuildVersion: number;
}

export interface FirmwareSupportFacts {
  readonly supportsFastPressure: boolean;
  readonly supportsCurrentProfile: boolean;
  readonly supportsNavigation: boolean;
  readonly supportsAdcp: boolean;
  readonly supportsSpectrum: boolean;
  readonly supportsCommunication: boolean;
}

const provided = shallowRef<InstrumentFacts>();

/** Called once at start-up by the device side. Stores that exist by then follow. */
export function provideInstrumentFacts(facts: InstrumentFacts | undefined): void {
  provided.value = facts;
}

/** Absent until the device side has handed itself in. */
export function instrumentFacts(): InstrumentFacts | undefined {
  return provided.value;
}

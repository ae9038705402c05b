/**
 * The catalog entries that the Ambrelo 2D, the Halvestra, the Quellaro 2 and the UVRA 2 all have. There are several
 * lists because some of these families have other entries in between, and the documentation keeps the order of the
 * tables.
 */
export const profilerNames = {
  beamsAndCompass: [
    'beamConfiguration',
    'beamImpedance',
    'boardConfig',
    'startCompassContinuous',
    'compassCalibration',
  ],
  sensorCalibration: [
    'temperatureCalibration',
    'tiltCalibration',
    'clearAcceleRotMatrix',
    'accelerometerCalibration',
    'storeCalibrationData',
    'acceleRotMatrix',
  ],
  deploymentAndFiles: [
    'clearLog',
    'readId',
    'inquireState',
    'instrumentNameAndNumber',
    'deployInstrument',
    'download',
    'downloadTelemetry',
    'writeToFile',
    'eeMode',
    'eraseFiles',
    'eraseTelemetryFile',
    'formatRecorder',
    'getVoltsAndCurrents',
    'getMemoryUse',
    'getPowerUse',
  ],
  headAndLimits: ['getTransferMatrices', 'getAll', 'getMiscLimits', 'readHeadFile', 'invalidateFirmware'],
  upkeep: [
    'receiveModeOn',
    'writeTagOutput',
    'getRecorderState',
    'writeFirmwareMode',
    'validateFirmware',
    'powerHardware',
    'readConfiguration',
  ],
} as const;

import { getCommand, limitsCommand, numberRange, setCommand, subCommand } from '../table-rows';
import type { CommandTable, InstrumentDescriptor } from '../types';
import { profilerCommandCatalog as catalog } from './catalog';
import { freezeTable } from './freeze-table';
import { confirmation, fileNameLimit, orientations, transferMatrix } from './parameters';

const settingsCategories = [
  { apiName: 'allConfiguration', argument: 'CONFIG', type: 'void' },
  { apiName: 'instrument', argument: 'INST', type: 'void' },
  { apiName: 'userCalibration', argument: 'USER', type: 'void' },
  { apiName: 'calibration', argument: 'CAL', type: 'void' },
  { apiName: 'production', argument: 'PROD', type: 'void' },
  { apiName: 'ethernet', argument: 'ETH', type: 'void' },
] as const;

const beamParameters = [
  { apiName: 'beam', argument: 'BEAM', type: 'number' },
  { apiName: 'theta', argument: 'THETA', type: 'number' },
  { apiName: 'phi', argument: 'PHI', type: 'number' },
  { apiName: 'freq', argument: 'FREQ', type: 'number' },
  { apiName: 'bw', argument: 'BW', type: 'number' },
  { apiName: 'hwbeam', argument: 'HWBEAM', type: 'number' },
  { apiName: 'znom', argument: 'ZNOM', type: 'number' },
] as const;

const matrix = [
  { apiName: 'matrixM11', argument: 'M11', type: 'number' },
  { apiName: 'matrixM12', argument: 'M12', type: 'number' },
  { apiName: 'matrixM13', argument: 'M13', type: 'number' },
  { apiName: 'matrixM21', argument: 'M21', type: 'number' },
  { apiName: 'matrixM22', argument: 'M22', type: 'number' },
  { apiName: 'matrixM23', argument: 'M23', type: 'number' },
  { apiName: 'matrixM31', argument: 'M31', type: 'number' },
  { apiName: 'matrixM32', argument: 'M32', type: 'number' },
  { apiName: 'matrixM33', argument: 'M33', type: 'number' },
] as const;

const axisCalibration = [
  { apiName: 'enable', argument: 'EN', type: 'boolean' },
  { apiName: 'ax', argument: 'AX', type: 'number' },
  { apiName: 'bx', argument: 'BX', type: 'number' },
  { apiName: 'ay', argument: 'AY', type: 'number' },
  { apiName: 'by', argument: 'BY', type: 'number' },
  { apiName: 'az', argument: 'AZ', type: 'number' },
  { apiName: 'bz', argument: 'BZ', type: 'number' },
] as const;

/**
 * All commands of the Bexlin 2. Most entries differ from those of the other families, even if they have the same name.
 */
export const bexlin2Commands = freezeTable({
  readInstrumentState: {
    subCommands: [getCommand('readInstrumentState', 'READSTATE')],
    parameters: [
      { apiName: 'mode', argument: 'MODE', type: 'values', values: [1, 2, 3, 4, 5, 8, 9, 10, 11] },
      { apiName: 'deploymentTime', argument: 'DEPTIME', type: 'number' },
      { apiName: 'measurementTime', argument: 'MEASTIME', type: 'number' },
      { apiName: 'currentInstrumentTime', argument: 'CURRTIME', type: 'Date' },
      { apiName: 'wakeUpReason', argument: 'WAKEUP', type: 'values', values: [0, 1, 2, 3, 4, 5, 6] },
      { apiName: 'internalProcessing', argument: 'INTPROC', type: 'boolean' },
    ],
  },
  readId: {
    subCommands: [getCommand('readId', 'READID')],
    parameters: catalog.readId.parameters,
  },
  readError: {
    subCommands: [getCommand('readError', 'READERROR')],
    parameters: catalog.getError.parameters,
  },
  loadDefault: { subCommands: [setCommand('loadDefault', 'LOADDEFAULT')], parameters: settingsCategories },
  listAll: {
    subCommands: [subCommand('listAll', 'LISTALL', 'SETSPECIFIED', 'multipleValuesOK')],
    parameters: [{ apiName: 'saveToFile', argument: 'FN', type: 'string' }],
  },
  listConfiguration: {
    subCommands: [subCommand('listConfiguration', 'LISTCFG', 'LIST', 'multipleLinesValuesOK')],
    parameters: [{ apiName: 'filename', argument: 'FN', type: 'string', limit: fileNameLimit }],
  },
  readHardware: {
    subCommands: [getCommand('readHardware', 'READHW')],
    parameters: [
      { apiName: 'boardDigitalRevision', argument: 'DIGITAL', type: 'string' },
      { apiName: 'boardAnalogRevision', argument: 'ANALOG', type: 'string' },
      { apiName: 'boardSomRevision', argument: 'SOM', type: 'string' },
      { apiName: 'boardDevicetreeRevision', argument: 'DEVICETREE', type: 'string' },
    ],
  },
  readFirmware: {
    subCommands: [getCommand('readFirmware', 'READFW')],
    parameters: [
      { apiName: 'fwStr', argument: 'STR', type: 'string' },
      { apiName: 'fwMajor', argument: 'MAJOR', type: 'number' },
      { apiName: 'fwMinor', argument: 'MINOR', type: 'number' },
      { apiName: 'fwPatch', argument: 'PATCH', type: 'number' },
      { apiName: 'fwExtra', argument: 'EXTRA', type: 'string' },
      { apiName: 'fwHash', argument: 'HASH', type: 'string' },
    ],
  },
  listVersions: {
    subCommands: [subCommand('listVersions', 'LISTVER', 'LIST', 'multipleLinesValuesOK')],
    parameters: [
      { apiName: 'listVersionComponent', argument: 'COMPONENT', type: 'string' },
      { apiName: 'ListVersionString', argument: 'STR', type: 'string' },
      { apiName: 'listVersionMajor', argument: 'MAJOR', type: 'number' },
      { apiName: 'listVersionMinor', argument: 'MINOR', type: 'number' },
      { apiName: 'listVersionPatch', argument: 'PATCH', type: 'number' },
      { apiName: 'listVersionHash', argument: 'HASH', type: 'string' },
    ],
  },
  readMemoryUse: {
    subCommands: [getCommand('readMemoryUse', 'READMEM')],
    parameters: [
      { apiName: 'total', argument: 'TOTAL', type: 'number' },
      { apiName: 'vel', argument: 'VEL', type: 'number' },
      { apiName: 'echo', argument: 'ECHO', type: 'number' },
      { apiName: 'extsens', argument: 'EXTSENS', type: 'number' },
      { apiName: 'ahrs', argument: 'AHRS', type: 'number' },
    ],
  },
  readPowerUse: {
    subCommands: [getCommand('readPowerUse', 'READPWR')],
    parameters: [
      { apiName: 'total', argument: 'TOTAL', type: 'number' },
      { apiName: 'velocity', argument: 'VEL', type: 'number' },
      { apiName: 'echo', argument: 'ECHO', type: 'number' },
      { apiName: 'externalSensor', argument: 'EXTSENS', type: 'number' },
      { apiName: 'ahrs', argument: 'AHRS', type: 'number' },
    ],
  },
  readVelocityRange: {
    subCommands: [getCommand('readVelocityRange', 'READVR')],
    parameters: [
      { apiName: 'vertical', argument: 'VERT', type: 'number' },
      { apiName: 'horizontal', argument: 'HORZ', type: 'number' },
    ],
  },
  calibrationAccelerometerAlignmentSettings: {
    subCommands: [
      setCommand('setCalibrationAccelerometerAlignment', 'SETCALACCLALIGN'),
      getCommand('getCalibrationAccelerometerAlignment', 'GETCALACCLALIGN'),
      limitsCommand('getCalibrationAccelerometerAlignmentLimits', 'GETCALACCLALIGNLIM'),
    ],
    parameters: matrix,
  },
  calibrationGyroscopeAlignmentSettings: {
    subCommands: [
      setCommand('setCalibrationGyroscopeAlignment', 'SETCALGYROALIGN'),
      getCommand('getCalibrationGyroscopeAlignment', 'GETCALGYROALIGN'),
      limitsCommand('getCalibrationGyroscopeAlignmentLimits', 'GETCALGYROALIGNLIM'),
    ],
    parameters: matrix,
  },
  calibrationMagnetometerAlignmentSettings: {
    subCommands: [
      setCommand('setCalibrationMagnetometerAlignment', 'SETCALMAGNALIGN'),
      getCommand('getCalibrationMagnetometerAlignment', 'GETCALMAGNALIGN'),
      limitsCommand('getCalibrationMagnetometerAlignmentLimits', 'GETCALMAGNALIGNLIM'),
    ],
    parameters: matrix,
  },
  calibrationAccelerometerTemperatureBiasSettings: {
    subCommands: [
      setCommand('setCalibrationAccelerometerTemperatureBias', 'SETCALACCLTEMPBIAS'),
      getCommand('getCalibrationAccelerometerTemperatureBias', 'GETCALACCLTEMPBIAS'),
      limitsCommand('getCalibrationAccelerometerTemperatureBiasLimits', 'GETCALACCLTEMPBIASLIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'b1tx', argument: 'B1TX', type: 'number' },
      { apiName: 'b2tx', argument: 'B2TX', type: 'number' },
      { apiName: 'b3tx', argument: 'B3TX', type: 'number' },
      { apiName: 'b1ty', argument: 'B1TY', type: 'number' },
      { apiName: 'b2ty', argument: 'B2TY', type: 'number' },
      { apiName: 'b3ty', argument: 'B3TY', type: 'number' },
      { apiName: 'b1tz', argument: 'B1TZ', type: 'number' },
      { apiName: 'b2tz', argument: 'B2TZ', type: 'number' },
      { apiName: 'b3tz', argument: 'B3TZ', type: 'number' },
    ],
  },
  calibrationAccelerometerSettings: {
    subCommands: [
      setCommand('setCalibrationAccelerometer', 'SETCALACCL'),
      getCommand('getCalibrationAccelerometer', 'GETCALACCL'),
      limitsCommand('getCalibrationAccelerometerLimits', 'GETCALACCLLIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'ax', argument: 'AX', type: 'number' },
      { apiName: 'bx', argument: 'BX', type: 'number' },
      { apiName: 'a1x', argument: 'A1X', type: 'number' },
      { apiName: 'a2x', argument: 'A2X', type: 'number' },
      { apiName: 'a3x', argument: 'A3X', type: 'number' },
      { apiName: 'ay', argument: 'AY', type: 'number' },
      { apiName: 'by', argument: 'BY', type: 'number' },
      { apiName: 'a1y', argument: 'A1Y', type: 'number' },
      { apiName: 'a2y', argument: 'A2Y', type: 'number' },
      { apiName: 'a3y', argument: 'A3Y', type: 'number' },
      { apiName: 'az', argument: 'AZ', type: 'number' },
      { apiName: 'bz', argument: 'BZ', type: 'number' },
      { apiName: 'a1z', argument: 'A1Z', type: 'number' },
      { apiName: 'a2z', argument: 'A2Z', type: 'number' },
      { apiName: 'a3z', argument: 'A3Z', type: 'number' },
    ],
  },
  calibrationAccelerometerRotationSettings: {
    subCommands: [
      setCommand('setCalibrationAccelerometerRotation', 'SETCALROTACCL'),
      getCommand('getCalibrationAccelerometerRotation', 'GETCALROTACCL'),
      limitsCommand('getCalibrationAccelerometerRotationLimits', 'GETCALROTACCLLIM'),
    ],
    parameters: matrix,
  },
  calibrationGyroscopeSettings: {
    subCommands: [
      setCommand('setCalibrationGyroscope', 'SETCALGYRO'),
      getCommand('getCalibrationGyroscope', 'GETCALGYRO'),
      limitsCommand('getCalibrationGyroscopeLimits', 'GETCALGYROLIM'),
    ],
    parameters: axisCalibration,
  },
  calibrationGyroscopeRotationSettings: {
    subCommands: [
      setCommand('setCalibrationGyroscopeRotation', 'SETCALROTGYRO'),
      getCommand('getCalibrationGyroscopeRotation', 'GETCALROTGYRO'),
      limitsCommand('getCalibrationGyroscopeRotationLimits', 'GETCALROTGYROLIM'),
    ],
    parameters: matrix,
  },
  calibrationMagnetometerSettings: {
    subCommands: [
      setCommand('setCalibrationMagnetometer', 'SETCALMAGN'),
      getCommand('getCalibrationMagnetometer', 'GETCALMAGN'),
      limitsCommand('getCalibrationMagnetometerLimits', 'GETCALMAGNLIM'),
    ],
    parameters: axisCalibration,
  },
  calibrationMagnetometerRotationSettings: {
    subCommands: [
      setCommand('setCalibrationMagnetometerRotation', 'SETCALROTMAGN'),
      getCommand('getCalibrationMagnetometerRotation', 'GETCALROTMAGN'),
      limitsCommand('getCalibrationMagnetometerRotationLimits', 'GETCALROTMAGNLIM'),
    ],
    parameters: matrix,
  },
  calibrationProbeSamplingVolume: {
    subCommands: [
      setCommand('setCalibrationProbe', 'SETCALPROBE'),
      getCommand('getCalibrationProbe', 'GETCALPROBE'),
      limitsCommand('getCalibrationProbeLimits', 'GETCALPROBELIM'),
    ],
    parameters: [{ apiName: 'sampleDistance', argument: 'SDIST', type: 'number' }],
  },
  planSettings: {
    subCommands: catalog.deploymentPlanParameters.subCommands,
    parameters: [
      { apiName: 'salinity', argument: 'SA', type: 'number' },
      { apiName: 'soundVelocity', argument: 'SV', type: 'number' },
      { apiName: 'burstEnabled', argument: 'BURST', type: 'boolean' },
      { apiName: 'filename', argument: 'FN', type: 'string', limit: fileNameLimit },
      { apiName: 'serialOutputEnabled', argument: 'SO', type: 'boolean' },
    ],
  },
  setProductionBeam: { subCommands: [setCommand('setProdBeam', 'SETPRODBEAM')], parameters: beamParameters },
  listProductionBeam: {
    subCommands: [subCommand('listProductionBeam', 'LISTPRODBEAM', 'LIST', 'multipleLinesValuesOK')],
    parameters: beamParameters,
  },
  productionInstrumentSettings: {
    subCommands: [
      setCommand('setProdInstrument', 'SETPRODINSTRUMENT'),
      getCommand('getProdInstrument', 'GETPRODINSTRUMENT'),
      limitsCommand('getProdInstrumentLimits', 'GETPRODINSTRUMENTLIM'),
    ],
    parameters: [
      { apiName: 'str', argument: 'STR', type: 'string' },
      { apiName: 'serialNumber', argument: 'SN', type: 'number' },
      { apiName: 'numberOfBeams', argument: 'NB', type: 'number' },
      { apiName: 'frequency', argument: 'FREQ', type: 'number' },
      { apiName: 'sensorMask', argument: 'SENSORMASK', type: 'number' },
    ],
  },
  altimeterSettings: {
    subCommands: [
      setCommand('setAltimeter', 'SETALTI'),
      getCommand('getAltimeter', 'GETALTI'),
      limitsCommand('getAltimeterLimits', 'GETALTILIM'),
    ],
    parameters: [
      { apiName: 'blankingDistance', argument: 'BD', type: 'number' },
      { apiName: 'range', argument: 'RANGE', type: 'number' },
      { apiName: 'powerLevel', argument: 'PL', type: 'number' },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [8] },
      { apiName: 'samplingRate', argument: 'SR', type: 'number' },
    ],
  },
  burstSettings: {
    subCommands: catalog.burstSettings.subCommands,
    parameters: [
      { apiName: 'measurementInterval', argument: 'MI', type: 'number' },
      { apiName: 'duration', argument: 'DURATION', type: 'number' },
      { apiName: 'useVelocity', argument: 'VEL', type: 'boolean' },
      { apiName: 'useEcho', argument: 'ECHO', type: 'boolean' },
      { apiName: 'useSpectrum', argument: 'SPECTRUM', type: 'boolean' },
      { apiName: 'altimeter', argument: 'ALTI', type: 'boolean' },
      { apiName: 'externalSensor', argument: 'EXTSENS', type: 'boolean' },
      { apiName: 'useAhrs', argument: 'AHRS', type: 'boolean' },
      { apiName: 'useInternalSensors', argument: 'SENS', type: 'boolean' },
      { apiName: 'useProbeCheck', argument: 'PROBE', type: 'boolean' },
    ],
  },
  echosounderSettings: {
    subCommands: catalog.echosounderSettings.subCommands,
    parameters: [
      { apiName: 'samplingRate', argument: 'SR', type: 'number' },
      { apiName: 'numBins', argument: 'NBINS', type: 'number' },
      { apiName: 'binSize', argument: 'BINSIZE', type: 'number' },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number' },
      { apiName: 'dataformat', argument: 'DF', type: 'values', values: [8] },
      { apiName: 'frequency1', argument: 'FREQ1', type: 'number' },
      { apiName: 'transmissionLenFreq1', argument: 'XMIT1', type: 'number' },
      { apiName: 'powerLevel1', argument: 'PL1', type: 'number' },
      { apiName: 'pulseCompressionFreq1', argument: 'PULSECOMP1', type: 'boolean' },
      { apiName: 'channelFreq1', argument: 'CH1', type: 'number' },
      { apiName: 'rawRecordingIntervalFreq1', argument: 'RAW1', type: 'number' },
      { apiName: 'frequency2', argument: 'FREQ2', type: 'number' },
      { apiName: 'transmissionLenFreq2', argument: 'XMIT2', type: 'number' },
      { apiName: 'powerLevel2', argument: 'PL2', type: 'number' },
      { apiName: 'pulseCompressionFreq2', argument: 'PULSECOMP2', type: 'boolean' },
      { apiName: 'channelFreq2', argument: 'CH2', type: 'number' },
      { apiName: 'rawRecordingIntervalFreq2', argument: 'RAW2', type: 'number' },
    ],
  },
  echoMeasurementMiscSettings: {
    subCommands: [
      setCommand('setEchoMisc', 'SETECHOMISC'),
      getCommand('getEchoMisc', 'GETECHOMISC'),
      limitsCommand('getEchoMiscLimits', 'GETECHOMISCLIM'),
    ],
    parameters: [
      { apiName: 'enableEchoExtendedBlanking', argument: 'EN', type: 'boolean' },
      { apiName: 'echoBlankingDistance', argument: 'BD', type: 'number' },
    ],
  },
  spectrumSettings: {
    subCommands: catalog.spectrumSettings.subCommands,
    parameters: [
      { apiName: 'samplingRate', argument: 'SR', type: 'number' },
      { apiName: 'bandwidth', argument: 'BW', type: 'values', values: ['NARROW', 'BROAD', 'ULTRA'] },
      { apiName: 'decimateRawData', argument: 'DEC', type: 'boolean' },
      { apiName: 'numberOfFrequencyBins', argument: 'NFFT', type: 'values', values: [256, 512, 1024, 2048] },
      { apiName: 'numberOfBeams', argument: 'NB', type: 'number' },
      { apiName: 'useBeamWhenFull', argument: 'CHFULL', type: 'number' },
      { apiName: 'useBeams', argument: 'CH', type: 'values', values: [1, 2, 3, 12, 13, 23, 123] },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [3] },
      { apiName: 'numberOfPings', argument: 'NPINGS', type: 'number' },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number' },
    ],
  },
  startInstrument: { subCommands: [subCommand('start', 'START', 'ACTION', 'voidOK')], parameters: [] },
  velocityMeasurementSettings: {
    subCommands: [
      setCommand('setVelocity', 'SETVEL'),
      getCommand('getVelocity', 'GETVEL'),
      limitsCommand('getVelocityLimits', 'GETVELLIM'),
    ],
    parameters: [
      { apiName: 'samplingRate', argument: 'SR', type: 'values', values: [1, 2, 4, 8, 16, 32, 64] },
      { apiName: 'powerLevel', argument: 'PL', type: 'number' },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [8] },
      { apiName: 'transmitLength', argument: 'XMIT', type: 'number' },
      { apiName: 'receiveLength', argument: 'RECV', type: 'number' },
      { apiName: 'velocityRange', argument: 'VR', type: 'number' },
      { apiName: 'coordinateSystem', argument: 'CY', type: 'values', values: ['ENU', 'XYZ', 'BEAM'] },
      { apiName: 'numberOfPings', argument: 'NPINGS', type: 'number' },
      { apiName: 'bandwidth', argument: 'BW', type: 'values', values: ['NARROW', 'BROAD', 'ULTRA'] },
    ],
  },
  velocityMeasurementMiscSettings: {
    subCommands: [
      setCommand('setVelocityMisc', 'SETVELMISC'),
      getCommand('getVelocityMisc', 'GETVELMISC'),
      limitsCommand('getVelocityMiscLimits', 'GETVELMISCLIM'),
    ],
    parameters: [
      { apiName: 'enableExtendedVelocityRange', argument: 'EN', type: 'boolean' },
      { apiName: 'velocityRangeFine', argument: 'VRFINE', type: 'number' },
      { apiName: 'extendedVelocityRange', argument: 'EVR', type: 'number', limit: numberRange(0, 6) },
    ],
  },
  readVelocity: {
    subCommands: [getCommand('readVelocity', 'READVEL')],
    parameters: [
      { apiName: 'samplingVolume', argument: 'SVOL', type: 'number' },
      { apiName: 'velocityAmbiguity', argument: 'VAMBBEAM', type: 'number' },
    ],
  },
  readBattery: {
    subCommands: [getCommand('readBattery', 'READBATTERY')],
    parameters: [
      { apiName: 'voltage', argument: 'VOLTAGE', type: 'number' },
      { apiName: 'current', argument: 'CURRENT', type: 'number' },
      { apiName: 'power', argument: 'POWER', type: 'number' },
    ],
  },
  saveSettings: { subCommands: [setCommand('saveSettings', 'SAVE')], parameters: settingsCategories },
  externalSensorASettings: {
    subCommands: [
      setCommand('setExternalSensorA', 'SETEXTSENSORA'),
      getCommand('getExternalSensorA', 'GETEXTSENSORA'),
      limitsCommand('getExternalSensorALimits', 'GETEXTSENSORALIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'id', argument: 'ID', type: 'number' },
      {
        apiName: 'type',
        argument: 'TYPE',
        type: 'values',
        values: ['NOSENSOR', 'AQUAPHOX', 'RINKO_EC', 'SEAPOINT_STM_S'],
      },
      { apiName: 'samplingRate', argument: 'SR', type: 'number' },
    ],
  },
  syncSettings: {
    subCommands: [
      setCommand('setSync', 'SETSYNC'),
      getCommand('getSync', 'GETSYNC'),
      limitsCommand('getSyncLimits', 'GETSYNCLIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      {
        apiName: 'function',
        argument: 'MODE',
        type: 'values',
        values: ['MASTER_BEXLIN', 'MASTER_OTHER', 'SLAVE_PPS'],
      },
      { apiName: 'type', argument: 'TYPE', type: 'values', values: ['RISING', 'FALLING', 'EDGE'] },
    ],
  },
  triggerMeasurement: { subCommands: [setCommand('triggerMeasurement', 'TRIG')], parameters: [] },
  readRecorderStatus: {
    subCommands: [getCommand('readRecorderStatus', 'READRECSTATUS')],
    parameters: [
      { apiName: 'volumeSize', argument: 'VS', type: 'number' },
      { apiName: 'freeSize', argument: 'FS', type: 'number' },
      { apiName: 'totalFiles', argument: 'TF', type: 'number' },
      { apiName: 'freeFiles', argument: 'FF', type: 'number' },
    ],
  },
  AHRSSettings: {
    subCommands: [
      setCommand('setAhrs', 'SETAHRS'),
      getCommand('getAhrs', 'GETAHRS'),
      limitsCommand('getAhrsLimits', 'GETAHRSLIM'),
    ],
    parameters: [
      { apiName: 'samplingRate', argument: 'SR', type: 'values', values: [0, 1, 2, 4, 8, 16, 32, 64] },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [8] },
      { apiName: 'algorithm', argument: 'ALG', type: 'values', values: ['STATIC', 'DYNAMIC', 'IMU'] },
    ],
  },
  writeAndReadClock: {
    subCommands: [setCommand('writeClock', 'WRITECLOCK'), getCommand('readClock', 'READCLOCK')],
    parameters: [
      { apiName: 'year', argument: 'YEAR', type: 'number', required: true },
      { apiName: 'month', argument: 'MONTH', type: 'number', required: true },
      { apiName: 'day', argument: 'DAY', type: 'number', required: true },
      { apiName: 'hour', argument: 'HOUR', type: 'number', required: true },
      { apiName: 'minute', argument: 'MINUTE', type: 'number', required: true },
      { apiName: 'second', argument: 'SECOND', type: 'number', required: true },
    ],
  },
  writeAndReadClockAsString: {
    subCommands: [
      setCommand('writeClockAsString', 'WRITECLOCKSTR'),
      subCommand('readClockAsString', 'READCLOCKSTR', 'READ', 'multipleValuesOK'),
    ],
    parameters: [{ apiName: 'time', argument: 'TIME', type: 'string', required: true }],
  },
  instrumentMainSettings: {
    subCommands: catalog.instrumentMainSettings.subCommands,
    parameters: [
      { apiName: 'baudRate', argument: 'BR', type: 'values', values: [115200, 230400, 460800, 921600] },
      { apiName: 'serialProtocol', argument: 'RS', type: 'values', values: ['422'] },
      { apiName: 'led', argument: 'LED', type: 'values', values: ['ON', 'OFF', 'ON24H'] },
      {
        apiName: 'orientation',
        argument: 'ORIENT',
        type: 'values',
        values: [...orientations, 'AUTO3D', 'AHRS3D'],
      },
      { apiName: 'commandTimeout', argument: 'CMTOUT', type: 'number' },
      { apiName: 'dataRetrievalTimeout', argument: 'DMTOUT', type: 'number' },
      { apiName: 'confirmationTimeout', argument: 'CFMTOUT', type: 'number' },
    ],
  },
  readSpectrum: {
    subCommands: [subCommand('readSpectrum', 'READSPECTRUM', 'GETSPECIFIED', 'multipleLinesValuesOK')],
    parameters: [
      { apiName: 'spectrumStartFrequency', argument: 'FSTART', type: 'number' },
      { apiName: 'spectrumStepFrequency', argument: 'FSTEP', type: 'number' },
      { apiName: 'numberOfBeams', argument: 'NB', type: 'number' },
      { apiName: 'channelsUsed', argument: 'CH', type: 'number' },
    ],
  },
  sensorSettings: {
    subCommands: [
      setCommand('setSensor', 'SETSENS'),
      getCommand('getSensor', 'GETSENS'),
      limitsCommand('getSensorLimits', 'GETSENSLIM'),
    ],
    parameters: [
      { apiName: 'samplingRate', argument: 'SR', type: 'number' },
      { apiName: 'dataformat', argument: 'DF', type: 'values', values: [8] },
    ],
  },
  readCustomSWParameters: {
    subCommands: [getCommand('readSwParams', 'READSWPARAMS')],
    parameters: [{ apiName: 'fileCounter', argument: 'FC', type: 'number', required: true }],
  },
  writeCustomSWParameters: {
    subCommands: [setCommand('writeSwParams', 'WRITESWPARAMS')],
    parameters: [{ apiName: 'fileCounter', argument: 'FC', type: 'number' }],
  },
  probeCheckSettings: {
    subCommands: [
      setCommand('setProbe', 'SETPROBE'),
      getCommand('getProbe', 'GETPROBE'),
      limitsCommand('getProbeLimits', 'GETPROBELIM'),
    ],
    parameters: [
      { apiName: 'samplingRate', argument: 'SR', type: 'values', values: [1, 2, 4, 8] },
      { apiName: 'dataformat', argument: 'DF', type: 'values', values: [8] },
      { apiName: 'numCells', argument: 'NC', type: 'number' },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number' },
      { apiName: 'powerLevel', argument: 'PL', type: 'number' },
      { apiName: 'numberOfPings', argument: 'NPINGS', type: 'number' },
    ],
  },
  // This command returns texts, although WRITEBURSTHW expects a flag and a number.
  readBurstHardware: {
    subCommands: [getCommand('readBurstHW', 'READBURSTHW')],
    parameters: [
      { apiName: 'en', argument: 'EN', type: 'string' },
      { apiName: 'vtx', argument: 'VTX', type: 'string' },
    ],
  },
  writeBurstHardware: {
    subCommands: [subCommand('writeBurstHW', 'WRITEBURSTHW', 'SETSPECIFIED', 'multipleValuesOK')],
    parameters: [
      { apiName: 'en', argument: 'EN', type: 'boolean' },
      { apiName: 'vtx', argument: 'VTX', type: 'number' },
    ],
  },
  measurementMode: catalog.measurementMode,
  deployInstrument: catalog.deployInstrument,
  download: catalog.download,
  eraseFiles: catalog.eraseFiles,
  eraseTelemetry: {
    subCommands: [setCommand('eraseTelemetry', 'ERASETM')],
    parameters: [{ ...confirmation, required: true }],
  },
  formatRecorder: catalog.formatRecorder,
  listFiles: catalog.listFiles,
  commandMode: catalog.commandMode,
  powerDown: catalog.powerDown,
  readEchosounder: catalog.readEchosounder,
  inquireState: catalog.inquireState,
  instrumentUserSettings: {
    subCommands: catalog.instrumentUserSettings.subCommands,
    parameters: [
      { apiName: 'pressureOffset', argument: 'POFF', type: 'number' },
      { apiName: 'magneticDeclination', argument: 'DECL', type: 'number' },
      { apiName: 'hardIronX', argument: 'HX', type: 'number' },
      { apiName: 'hardIronY', argument: 'HY', type: 'number' },
      { apiName: 'hardIronZ', argument: 'HZ', type: 'number' },
    ],
  },
  retrievalMode: catalog.retrievalMode,
  addLogEntry: {
    subCommands: [setCommand('addToLog', 'ADDLOG')],
    parameters: [{ apiName: 'message', argument: 'MSG', type: 'string', required: true }],
  },
  deleteLog: { subCommands: [setCommand('deleteLog', 'DELETELOG')], parameters: [] },
  deleteAlert: { subCommands: [setCommand('deleteAlert', 'DELETEALERT')], parameters: [] },
  listLog: {
    subCommands: [subCommand('listLog', 'LISTLOG', 'LIST', 'multipleLinesStringOK')],
    parameters: [{ apiName: 'name', argument: 'NAME', type: 'values', values: ['NVM', 'RAM'] }],
  },
  listAlert: { subCommands: [subCommand('listAlert', 'LISTALERT', 'LIST', 'Uint8ArrayOK')], parameters: [] },
  ethernetSettings: {
    subCommands: [
      setCommand('setEthernet', 'SETETH'),
      getCommand('getEthernet', 'GETETH'),
      getCommand('readEthernet', 'READETH'),
    ],
    parameters: [
      { apiName: 'dhcp', argument: 'DHCP', type: 'values', values: ['ON', 'OFF'] },
      { apiName: 'ip', argument: 'IP', type: 'string' },
      { apiName: 'netmask', argument: 'NETMASK', type: 'string' },
      { apiName: 'gateway', argument: 'GATEWAY', type: 'string' },
    ],
  },
  addDataLine: catalog.addDataLine,
  telemetryVelocity: {
    subCommands: [
      setCommand('setTelemetryVelocity', 'SETTMVEL'),
      getCommand('getTelemetryVelocity', 'GETTMVEL'),
      limitsCommand('getTelemetryVelocityLimits', 'GETTMVELLIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'numberOfSamples', argument: 'NS', type: 'number' },
      { apiName: 'coordinateSystem', argument: 'CY', type: 'values', values: ['ENU', 'XYZ', 'BEAM'] },
      { apiName: 'fileOutputEnabled', argument: 'FO', type: 'boolean' },
      { apiName: 'serialOutputEnabled', argument: 'SO', type: 'boolean' },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [700] },
    ],
  },
  writeModbus: {
    subCommands: [subCommand('writeModbus', 'WRITEMODBUS', 'SETSPECIFIED', 'multipleValuesOK')],
    parameters: [
      { apiName: 'powerOutput', argument: 'PWROUT', type: 'values', values: ['0V', '5V', '12V'] },
      { apiName: 'id', argument: 'ID', type: 'number' },
      { apiName: 'register', argument: 'REG', type: 'number' },
      { apiName: 'value', argument: 'VAL', type: 'number' },
    ],
  },
  listModbus: {
    subCommands: [subCommand('listModbus', 'LISTMODBUS', 'SETSPECIFIED', 'multipleValuesOK')],
    parameters: [
      { apiName: 'powerOutput', argument: 'PWROUT', type: 'values', values: ['5V', '12V'] },
      { apiName: 'id', argument: 'ID', type: 'number' },
      { apiName: 'register', argument: 'REG', type: 'number' },
      { apiName: 'numberWords', argument: 'NWORDS', type: 'number' },
      { apiName: 'type', argument: 'TYPE', type: 'values', values: ['INPUT', 'HOLDING'] },
    ],
  },
  telemetryAhrs: {
    subCommands: [
      setCommand('setTelemetryAhrs', 'SETTMAHRS'),
      getCommand('getTelemetryAhrs', 'GETTMAHRS'),
      limitsCommand('getTelemetryAhrsLimits', 'GETTMAHRSLIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'fileOutputEnabled', argument: 'FO', type: 'boolean' },
      { apiName: 'serialOutputEnabled', argument: 'SO', type: 'boolean' },
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [750] },
    ],
  },
  readXFVelocity: { subCommands: [getCommand('readXFVelocity', 'READXFVEL')], parameters: transferMatrix },
  readAbsolutePressure: {
    subCommands: [subCommand('readAbsolutePressure', 'READABSPRESSURE', 'READ', 'multipleValuesOK')],
    parameters: [{ apiName: 'pressure', argument: 'PRESSURE', type: 'number' }],
  },
} as const satisfies CommandTable);

export const bexlin2InstrumentDescriptor: InstrumentDescriptor<typeof bexlin2Commands> = {
  instrumentPlatform: 'qv3hs',
  family: 'bexlin2',
  variant: 'generic',
  functions: bexlin2Commands,
};

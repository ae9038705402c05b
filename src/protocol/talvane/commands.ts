/*
 * Declares the instrument's command set as one constant table, from which both the run-time
 * functions and their compile-time types are built. An entry joins one or more subcommands, each
 * with an API name and a keyword, to one parameter list, so setMission, getMission and
 * getMissionLimits use the same definitions. The descriptor hands the table to createProtocol,
 * while numberLimits searches it by subcommand name, such as setMission, and not by entry key,
 * such as missionSettings. API names and keywords must therefore stay unique across the whole
 * table. The closing "as const satisfies CommandTable" checks the shape yet keeps the literal
 * names and values that typed calls depend on.
 */
import { getCommand, limitsCommand, numberRange, setCommand, subCommand } from '../table-rows';
import type { CommandTable } from '../types';

/** The outputs to which the records of the group are sent. */
const dataStream = {
  apiName: 'dataStream',
  argument: 'DS',
  type: 'values',
  values: ['OFF', 'ON', 'CMD', 'DATA'],
} as const;

/** In dB; -100 turns the transmitter off. */
const powerLevel = {
  apiName: 'powerLevel',
  argument: 'PL',
  type: 'number',
  limit: numberRange(-20, 0, -100),
} as const;

/**
 * Shared by saveSettings and setDefaultSettings, so an edit here changes both commands.
 * restoreSettings has its own list because it names the COMM parameter comm instead of
 * communication; callers cannot pass the same object to all three when it holds that category. The
 * entries are void flags, where the presence of the name counts and not its value: saveSettings({
 * config: false }) still gives SAVE,CONFIG, so a category is left out by omitting its key. "as
 * const" keeps each name and type literal, which lets the compiler refuse a false here and a
 * misspelt category.
 */
const settingsCategories = [
  { apiName: 'all', argument: 'ALL', type: 'void' },
  // All settings but those of the categories below.
  { apiName: 'config', argument: 'CONFIG', type: 'void' },
  { apiName: 'communication', argument: 'COMM', type: 'void' },
  { apiName: 'mission', argument: 'MISSION', type: 'void' },
  { apiName: 'magnetometerCalibration', argument: 'MAGCAL', type: 'void' },
] as const;

/**
 * All commands of the Talvane. The order of the entries is the order in which settings are read, and the order of the
 * parameters determines the names of the values in a plain reply. `dataFormat` is the id of the group's records.
 */
export const talvaneCommands = {
  uploadDataRAM: { subCommands: [setCommand('upload', 'UPLOAD')], parameters: [] },
  fwSetPending: { subCommands: [setCommand('fwSetPending', 'FWPEND')], parameters: [] },
  fwConfirm: { subCommands: [setCommand('fwConfirm', 'FWCONFIRM')], parameters: [] },
  fwUpdate: { subCommands: [setCommand('fwUpdate', 'FWUPDATE')], parameters: [] },
  dvlUpdate: { subCommands: [setCommand('dvlUpdate', 'DVLUPDATE')], parameters: [] },
  start: { subCommands: [setCommand('start', 'START')], parameters: [] },
  startSpectrum: { subCommands: [setCommand('startSpectrum', 'STARTSPECTRUM')], parameters: [] },
  startNoiseTest: { subCommands: [setCommand('startNoiseTest', 'STARTNOISETEST')], parameters: [] },
  startFieldCal: { subCommands: [setCommand('fieldcal', 'FIELDCAL')], parameters: [] },
  stop: { subCommands: [setCommand('stop', 'STOP')], parameters: [] },
  getError: {
    subCommands: [getCommand('getError', 'GETERROR')],
    parameters: [
      { apiName: 'asNumber', argument: 'NUM', type: 'number' },
      { apiName: 'asString', argument: 'STR', type: 'string' },
      { apiName: 'asLimits', argument: 'LIM', type: 'string' },
    ],
  },
  transparentModeDisable: {
    subCommands: [setCommand('transparentModeDisable', 'TRANSP_MODE_DISABLE')],
    parameters: [],
  },
  transparentModeEnable: {
    subCommands: [setCommand('transparentModeEnable', 'TRANSP_MODE_EN')],
    parameters: [],
  },
  listFiles: {
    subCommands: [subCommand('listFiles', 'LISTFILES', 'LIST', 'listFilesTalvaneOK')],
    parameters: [
      { apiName: 'maxNumberOfFiles', argument: 'NFILES', type: 'number' },
      { apiName: 'startTimeStamp', argument: 'TSTART', type: 'number' },
      { apiName: 'endTimeStamp', argument: 'TEND', type: 'number' },
      // 0 sensor data, 1 debug data, 2 configuration data
      { apiName: 'fileSource', argument: 'SRC', type: 'values', values: [0, 1, 2] },
    ],
  },
  formatRecorder: { subCommands: [setCommand('format', 'FORMAT')], parameters: [] },
  download: {
    subCommands: [subCommand('download', 'DOWNLOAD', 'SETSPECIFIED', 'streamFilesOK')],
    parameters: [
      { apiName: 'fileId', argument: 'FID', type: 'number' },
      // 0 sensor data, 1 debug data, 2 configuration data
      { apiName: 'fileSource', argument: 'SRC', type: 'values', values: [0, 1, 2] },
      { apiName: 'startAddress', argument: 'SA', type: 'number', required: true },
      { apiName: 'readLength', argument: 'LEN', type: 'number', required: true },
      { apiName: 'useCyclicRedundancyCheck', argument: 'CRC', type: 'boolean' },
    ],
  },
  saveSettings: {
    subCommands: [setCommand('saveSettings', 'SAVE')],
    parameters: settingsCategories,
  },
  restoreSettings: {
    subCommands: [setCommand('restoreSettings', 'RESTORE')],
    parameters: [
      { apiName: 'all', argument: 'ALL', type: 'void' },
      { apiName: 'config', argument: 'CONFIG', type: 'void' },
      { apiName: 'comm', argument: 'COMM', type: 'void' },
      { apiName: 'mission', argument: 'MISSION', type: 'void' },
      { apiName: 'magnetometerCalibration', argument: 'MAGCAL', type: 'void' },
    ],
  },
  getAll: { subCommands: [subCommand('getAll', 'GETALL', 'READ', 'multipleValuesOK')], parameters: [] },
  altimeterSettings: {
    subCommands: [
      setCommand('setAltimeter', 'SETALTI'),
      getCommand('getAltimeter', 'GETALTI'),
      limitsCommand('getAltimeterLimits', 'GETALTILIM'),
    ],
    parameters: [
      powerLevel,
      dataStream,
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [170] },
    ],
  },
  AHRSSettings: {
    subCommands: [
      setCommand('setAhrs', 'SETAHRS'),
      getCommand('getAhrs', 'GETAHRS'),
      limitsCommand('getAhrsLimits', 'GETAHRSLIM'),
    ],
    parameters: [
      // Hz
      { apiName: 'outputFrequency', argument: 'FREQ', type: 'number', limit: numberRange(1, 100) },
      // 0 fixed hard- and soft-iron correction, 1 hard-iron estimation, 2 hard- and soft-iron estimation
      { apiName: 'mode', argument: 'MODE', type: 'values', values: [0, 1, 2] },
      dataStream,
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [210] },
      // DR: heading by dead reckoning from the gyros alone
      { apiName: 'type', argument: 'TYPE', type: 'values', values: ['NORMAL', 'DR'] },
    ],
  },
  fieldCal: {
    subCommands: [
      setCommand('setFieldCal', 'SETFIELDCAL'),
      getCommand('getFieldCal', 'GETFIELDCAL'),
      limitsCommand('getFieldCalLimits', 'GETFIELDCALLIM'),
    ],
    parameters: [
      // 1 hard-iron estimation, 2 hard- and soft-iron estimation
      { apiName: 'mode', argument: 'MODE', type: 'values', values: [1, 2] },
    ],
  },
  setClockAsString: {
    subCommands: [
      setCommand('setClockAsString', 'SETCLOCKSTR'),
      subCommand('getClockAsString', 'GETCLOCKSTR', 'READ', 'multipleValuesOK'),
    ],
    parameters: [
      // UTC, as YYYY-MM-DD hh:mm:ss
      { apiName: 'time', argument: 'TIME', type: 'string', required: true },
    ],
  },
  triggerSettings: {
    subCommands: [
      setCommand('setTrig', 'SETTRIG'),
      getCommand('getTrig', 'GETTRIG'),
      limitsCommand('getTrigLimits', 'GETTRIGLIM'),
    ],
    parameters: [
      {
        apiName: 'triggerSrc',
        argument: 'SRC',
        type: 'values',
        values: ['INTERNAL', 'EXTRISE', 'EXTFALL', 'EXTEDGES', 'COMMAND'],
      },
      { apiName: 'internalFrequency', argument: 'FREQ', type: 'number', limit: numberRange(1, 8) },
      {
        apiName: 'altimeterInterval',
        argument: 'ALTI',
        type: 'values',
        values: [0, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20],
      },
      {
        apiName: 'currentProfileInterval',
        argument: 'CP',
        type: 'values',
        values: [0, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20],
      },
    ],
  },
  triggerMeasurement: { subCommands: [setCommand('trigger', 'TRIG')], parameters: [] },
  setDefaultSettings: {
    subCommands: [setCommand('setDefault', 'SETDEFAULT')],
    parameters: settingsCategories,
  },
  bottomTrackSettings: {
    subCommands: [
      setCommand('setBottomTrack', 'SETBT'),
      getCommand('getBottomTrack', 'GETBT'),
      limitsCommand('getBottomTrackLimits', 'GETBTLIM'),
    ],
    parameters: [
      {
        apiName: 'mode',
        argument: 'MODE',
        type: 'values',
        values: ['FAST_ACQ', 'CRAWLER', 'AUTO', 'NORMAL'],
      },
      { apiName: 'maxVelocity', argument: 'VR', type: 'number', limit: numberRange(0.01, 11) },
      { apiName: 'includeWaterTrackVelocity', argument: 'WT', type: 'values', values: ['ON', 'OFF'] },
      powerLevel,
      { apiName: 'powerLevelMode', argument: 'PLMODE', type: 'values', values: ['MAX', 'USER'] },
      dataStream,
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [180, 156] },
      { apiName: 'bandwidth', argument: 'BW', type: 'values', values: ['BROAD', 'NARROW'] },
      { apiName: 'waterTrackFomThreshold', argument: 'WTFOMTH', type: 'number', limit: numberRange(0.01, 5) },
    ],
  },
  bottomTrackHardware: {
    subCommands: [
      setCommand('setBottomTrackHardware', 'SETBTHW'),
      getCommand('getBottomTrackHardware', 'GETBTHW'),
      limitsCommand('getBottomTrackHardwareLimits', 'GETBTHWLIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
      { apiName: 'bandwidth', argument: 'BW', type: 'values', values: [6.25, 25] },
    ],
  },
  waterTrackSettings: {
    subCommands: [
      setCommand('setWaterTrack', 'SETWT'),
      getCommand('getWaterTrack', 'GETWT'),
      limitsCommand('getWaterTrackLimits', 'GETWTLIM'),
    ],
    parameters: [
      { apiName: 'mode', argument: 'MODE', type: 'values', values: ['FIXED', 'ESTCUR'] },
      { apiName: 'currentX', argument: 'CURX', type: 'number', limit: numberRange(-10, 10) },
      { apiName: 'currentY', argument: 'CURY', type: 'number', limit: numberRange(-10, 10) },
      { apiName: 'currentZ', argument: 'CURZ', type: 'number', limit: numberRange(-10, 10) },
    ],
  },
  fastPressureSettings: {
    subCommands: [
      setCommand('setFastPressure', 'SETFASTPRESSURE'),
      getCommand('getFastPressure', 'GETFASTPRESSURE'),
      limitsCommand('getFastPressureLimits', 'GETFASTPRESSURELIM'),
    ],
    parameters: [
      { apiName: 'enable', argument: 'EN', type: 'boolean', values: [0, 1] },
      { apiName: 'samplingRate', argument: 'SR', type: 'values', values: [10, 15, 30] },
      dataStream,
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [150] },
    ],
  },
  spectrumSettings: {
    subCommands: [
      setCommand('setSpectrum', 'SETSPECTRUM'),
      getCommand('getSpectrum', 'GETSPECTRUM'),
      limitsCommand('getSpectrumLimits', 'GETSPECTRUMLIM'),
    ],
    parameters: [{ apiName: 'bandwidth', argument: 'BW', type: 'values', values: ['BROAD', 'NARROW'] }],
  },
  IMUSettings: {
    subCommands: [
      setCommand('setImu', 'SETIMU'),
      getCommand('getImu', 'GETIMU'),
      limitsCommand('getImuLimits', 'GETIMULIM'),
    ],
    parameters: [
      { apiName: 'outputFrequency', argument: 'FREQ', type: 'number', limit: numberRange(100, 100) },
      dataStream,
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [130] },
    ],
  },
  magnetometerSettings: {
    subCommands: [
      setCommand('setMagnetometer', 'SETMAG'),
      getCommand('getMagnetometer', 'GETMAG'),
      limitsCommand('getMagnetometerLimits', 'GETMAGLIM'),
    ],
    parameters: [
      { apiName: 'sampleFrequency', argument: 'FREQ', type: 'number', limit: numberRange(75, 75) },
      { apiName: 'method', argument: 'METHOD', type: 'values', values: ['AUTO', 'OFF', 'WMM'] },
      dataStream,
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [135] },
    ],
  },
  magnetometerExtra: {
    subCommands: [
      setCommand('setMagnetometerExtra', 'SETMAGEXTRA'),
      getCommand('getMagnetometerExtra', 'GETMAGEXTRA'),
      limitsCommand('getMagnetometerExtraLimits', 'GETMAGEXTRALIM'),
    ],
    parameters: [{ apiName: 'coordinateSystem', argument: 'CS', type: 'values', values: ['VEHICLE', 'MAG'] }],
  },
  magnetometerCalibration: {
    subCommands: [
      setCommand('setMagnetometerCalibration', 'SETMAGCAL'),
      getCommand('getMagnetometerCalibration', 'GETMAGCAL'),
      limitsCommand('getMagnetometerCalibrationLimits', 'GETMAGCALLIM'),
    ],
    parameters: [
      { apiName: 'hardIronX', argument: 'HX', type: 'number', limit: numberRange(-1, 1) },
      { apiName: 'hardIronY', argument: 'HY', type: 'number', limit: numberRange(-1, 1) },
      { apiName: 'hardIronZ', argument: 'HZ', type: 'number', limit: numberRange(-1, 1) },
      { apiName: 'magnetometerMatrix11', argument: 'M11', type: 'number', limit: numberRange(-2, 2) },
      { apiName: 'magnetometerMatrix12', argument: 'M12', type: 'number', limit: numberRange(-2, 2) },
      { apiName: 'magnetometerMatrix13', argument: 'M13', type: 'number', limit: numberRange(-2, 2) },
      { apiName: 'magnetometerMatrix21', argument: 'M21', type: 'number', limit: numberRange(-2, 2) },
      { apiName: 'magnetometerMatrix22', argument: 'M22', type: 'number', limit: numberRange(-2, 2) },
      { apiName: 'magnetometerMatrix23', argument: 'M23', type: 'number', limit: numberRange(-2, 2) },
      { apiName: 'magnetometerMatrix31', argument: 'M31', type: 'number', limit: numberRange(-2, 2) },
      { apiName: 'magnetometerMatrix32', argument: 'M32', type: 'number', limit: numberRange(-2, 2) },
      { apiName: 'magnetometerMatrix33', argument: 'M33', type: 'number', limit: numberRange(-2, 2) },
    ],
  },
  instrumentSettings: {
    subCommands: [
      setCommand('setInstrument', 'SETINST'),
      getCommand('getInstrument', 'GETINST'),
      limitsCommand('getInstrumentLimits', 'GETINSTLIM'),
    ],
    parameters: [
      { apiName: 'mode', argument: 'TYPE', type: 'values', values: ['SENSORS', 'NAV'] },
      { apiName: 'alignmentOffsetXY', argument: 'ROTXY', type: 'number', limit: numberRange(-180, 180) },
      { apiName: 'alignmentOffsetYZ', argument: 'ROTYZ', type: 'number', limit: numberRange(-180, 180) },
      { apiName: 'alignmentOffsetXZ', argument: 'ROTXZ', type: 'number', limit: numberRange(-180, 180) },
      { apiName: 'led', argument: 'LED', type: 'values', values: ['ON', 'OFF'] },
    ],
  },
  missionSettings: {
    subCommands: [
      setCommand('setMission', 'SETMISSION'),
      getCommand('getMission', 'GETMISSION'),
      limitsCommand('getMissionLimits', 'GETMISSIONLIM'),
    ],
    parameters: [
      { apiName: 'pressureOffset', argument: 'POFF', type: 'number', limit: numberRange(0, 11) },
      // 9999: position not set
      { apiName: 'initialLongitude', argument: 'LONG', type: 'number', limit: numberRange(-180, 180, 9999) },
      // 9999: position not set
      { apiName: 'initialLatitude', argument: 'LAT', type: 'number', limit: numberRange(-90, 90, 9999) },
      { apiName: 'declination', argument: 'DECL', type: 'number', limit: numberRange(-90, 90) },
      { apiName: 'range', argument: 'RANGE', type: 'number', limit: numberRange(2, 50) },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: numberRange(0.1, 5) },
      // 0 selects the measured sound velocity
      { apiName: 'soundVelocity', argument: 'SV', type: 'number', limit: numberRange(0, 1700) },
      { apiName: 'salinity', argument: 'SA', type: 'number', limit: numberRange(0, 50) },
    ],
  },
  gnssSettings: {
    subCommands: [
      setCommand('setGnss', 'SETGNSS'),
      getCommand('getGnss', 'GETGNSS'),
      limitsCommand('getGnssLimits', 'GETGNSSLIM'),
    ],
    parameters: [
      { apiName: 'leverArmX', argument: 'LX', type: 'number', limit: numberRange(-20, 20) },
      { apiName: 'leverArmY', argument: 'LY', type: 'number', limit: numberRange(-20, 20) },
      { apiName: 'leverArmZ', argument: 'LZ', type: 'number', limit: numberRange(-20, 20) },
      { apiName: 'alignmentHeadingOffset', argument: 'ROTXY', type: 'number', limit: numberRange(-180, 180) },
    ],
  },
  usblSettings: {
    subCommands: [
      setCommand('setUsbl', 'SETUSBL'),
      getCommand('getUsbl', 'GETUSBL'),
      limitsCommand('getUsblLimits', 'GETUSBLLIM'),
    ],
    parameters: [
      { apiName: 'leverArmX', argument: 'LX', type: 'number', limit: numberRange(-20, 20) },
      { apiName: 'leverArmY', argument: 'LY', type: 'number', limit: numberRange(-20, 20) },
      { apiName: 'leverArmZ', argument: 'LZ', type: 'number', limit: numberRange(-20, 20) },
      // 9999: position not set
      { apiName: 'longitude', argument: 'LONG', type: 'number', limit: numberRange(-180, 180, 9999) },
      // 9999: position not set
      { apiName: 'latitude', argument: 'LAT', type: 'number', limit: numberRange(-90, 90, 9999) },
    ],
  },
  ethernetSettings: {
    subCommands: [
      setCommand('setEthernet', 'SETETH'),
      getCommand('getEthernet', 'GETETH'),
      limitsCommand('getEthernetLimits', 'GETETHLIM'),
    ],
    parameters: [
      { apiName: 'ipMethod', argument: 'IPMETHOD', type: 'values', values: ['DHCP', 'STATIC'] },
      { apiName: 'ip', argument: 'IP', type: 'string' },
      { apiName: 'subnetMask', argument: 'NETMASK', type: 'string' },
      { apiName: 'gateway', argument: 'GATEWAY', type: 'string' },
      { apiName: 'password', argument: 'PASSWORD', type: 'string' },
    ],
  },
  readIp: {
    subCommands: [getCommand('readIp', 'READIP')],
    parameters: [
      { apiName: 'ip', argument: 'IP', type: 'string' },
      { apiName: 'subnetMask', argument: 'NETMASK', type: 'string' },
      { apiName: 'gateway', argument: 'GATEWAY', type: 'string' },
      { apiName: 'leaseTime', argument: 'LEASETIME', type: 'number' },
    ],
  },
  udpSettings: {
    subCommands: [
      setCommand('setUdp', 'SETUDP'),
      getCommand('getUdp', 'GETUDP'),
      limitsCommand('getUdpLimits', 'GETUDPLIM'),
    ],
    parameters: [
      { apiName: 'ip', argument: 'IP', type: 'string' },
      { apiName: 'port', argument: 'PORT', type: 'number', limit: numberRange(1, 65535) },
      { apiName: 'enable', argument: 'EN', type: 'boolean' },
    ],
  },
  rebootInstrument: { subCommands: [setCommand('reboot', 'REBOOT')], parameters: [] },
  resetInstrument: { subCommands: [setCommand('reset', 'RESET')], parameters: [] },
  getId: {
    subCommands: [getCommand('getId', 'ID')],
    parameters: [
      { apiName: 'instrumentName', argument: 'STR', type: 'string' },
      { apiName: 'serialNumber', argument: 'SN', type: 'number' },
    ],
  },
  getHardware: {
    subCommands: [getCommand('getHardware', 'GETHW')],
    parameters: [
      { apiName: 'boardDigitalRevision', argument: 'DIGITAL', type: 'string' },
      { apiName: 'boardAnalogRevision', argument: 'ANALOG', type: 'string' },
      { apiName: 'boardIMUVariant', argument: 'IMU', type: 'number' },
    ],
  },
  getFirmware: {
    subCommands: [getCommand('getFirmware', 'GETFW')],
    parameters: [
      { apiName: 'fwString', argument: 'STR', type: 'string' },
      { apiName: 'fwMajorVersion', argument: 'MAJOR', type: 'number' },
      { apiName: 'fwMinorVersion', argument: 'MINOR', type: 'number' },
      { apiName: 'fwPatchVersion', argument: 'PATCH', type: 'number' },
      { apiName: 'fwExtraVersion', argument: 'EXTRA', type: 'string' },
      { apiName: 'fwBuildVersion', argument: 'BUILD', type: 'number' },
      { apiName: 'fwHash', argument: 'HASH', type: 'string' },
      { apiName: 'fwDvlVersion', argument: 'DVLFW', type: 'number' },
      { apiName: 'fwDvlMinorVersion', argument: 'DVLMINOR', type: 'number' },
      { apiName: 'fwDvlBootVersion', argument: 'DVLBOOT', type: 'number' },
      { apiName: 'fwDvlFpgaVersion', argument: 'DVLFPGA', type: 'number' },
    ],
  },
  getProductionInfo: {
    subCommands: [getCommand('getProductionInfo', 'GETPROD')],
    parameters: [
      { apiName: 'calibrationVersion', argument: 'CALV', type: 'number' },
      { apiName: 'imprintsVersion', argument: 'IMPRV', type: 'number' },
      { apiName: 'housing', argument: 'H', type: 'number' },
      { apiName: 'transducer', argument: 'T', type: 'number' },
      { apiName: 'connector', argument: 'C', type: 'number' },
      { apiName: 'pressureSensor', argument: 'PS', type: 'number' },
      { apiName: 'depthRating', argument: 'DR', type: 'number' },
    ],
  },
  writeCalibration: { subCommands: [setCommand('writeCalibration', 'WRITECAL')], parameters: [] },
  readFactoryCalibration: {
    subCommands: [
      subCommand('readCalibration', 'READCAL', 'LIST', 'streamFilesOK'),
      subCommand('readCalibration1', 'READCAL1', 'LIST', 'streamFilesOK'),
    ],
    parameters: [],
  },
  eraseDeviceImprints: { subCommands: [setCommand('clearImprints', 'CLEARIMPRINTS')], parameters: [] },
  writeImprints: { subCommands: [setCommand('writeImprints', 'WRITEIMPRINTS')], parameters: [] },
  verifyImprints: { subCommands: [setCommand('verifyImprints', 'VERIFYIMPRINTS')], parameters: [] },
  downloadDataRAM: {
    subCommands: [subCommand('ramDump', 'RAMDUMP', 'SETSPECIFIED', 'streamFilesOK')],
    parameters: [],
  },
  readAssert: {
    subCommands: [subCommand('readAssert', 'READASSERT', 'LIST', 'streamFilesOK')],
    parameters: [],
  },
  clearAssertInfo: { subCommands: [setCommand('clearAssert', 'CLEARASSERT')], parameters: [] },
  readDevAlert: {
    subCommands: [subCommand('readAlert', 'READALERT', 'LIST', 'streamFilesOK')],
    parameters: [],
  },
  clearDevAlertReports: {
    subCommands: [subCommand('clearAlert', 'CLEARALERT', 'SETSPECIFIED', 'multipleLinesValuesOK')],
    parameters: [],
  },
  readSyslog: {
    subCommands: [subCommand('readSyslog', 'READSYSLOG', 'LIST', 'streamFilesOK')],
    parameters: [],
  },
  listSyslog: {
    subCommands: [subCommand('listSyslog', 'LISTSYSLOG', 'LIST', 'streamFilesOK')],
    parameters: [],
  },
  clearSyslog: {
    subCommands: [subCommand('clearSyslog', 'CLEARSYSLOG', 'SETSPECIFIED', 'multipleLinesValuesOK')],
    parameters: [],
  },
  readDvlLog: {
    subCommands: [subCommand('readDvlLog', 'READDVLLOG', 'LIST', 'streamFilesOK')],
    parameters: [],
  },
  internalControlFunctions: {
    subCommands: [setCommand('control', 'CTRL')],
    parameters: [
      { apiName: 'enableDvlTransparentMode', argument: 'DVLTMON', type: 'void' },
      { apiName: 'disableDvlTransparentMode', argument: 'DVLTMOFF', type: 'void' },
      { apiName: 'enableDvlPowerDomain', argument: 'DVLPWRON', type: 'void' },
      { apiName: 'disableDvlPowerDomain', argument: 'DVLPWROFF', type: 'void' },
      { apiName: 'enableDvlBootMode', argument: 'DVLBOOTON', type: 'void' },
      { apiName: 'disableDvlBootMode', argument: 'DVLBOOTOFF', type: 'void' },
      { apiName: 'enableAhrsPowerDomain', argument: 'AHRSPWRON', type: 'void' },
      { apiName: 'disableAhrsPowerDomain', argument: 'AHRSPWROFF', type: 'void' },
    ],
  },
  internalTestFunctions: {
    subCommands: [setCommand('test', 'TEST')],
    parameters: [
      { apiName: 'ram1', argument: 'RAM1', type: 'void' },
      { apiName: 'ram2', argument: 'RAM2', type: 'void' },
      { apiName: 'ram3', argument: 'RAM3', type: 'void' },
      { apiName: 'flash1', argument: 'FLASH1', type: 'void' },
    ],
  },
  setCurrentProfile: {
    subCommands: [
      setCommand('setCurrentProfile', 'SETCURPROF'),
      getCommand('getCurrentProfile', 'GETCURPROF'),
      limitsCommand('getCurrentProfileLimits', 'GETCURPROFLIM'),
    ],
    parameters: [
      { apiName: 'range', argument: 'RANGE', type: 'number', limit: numberRange(1, 30) },
      { apiName: 'cellSize', argument: 'CS', type: 'number', limit: numberRange(0.2, 2) },
      { apiName: 'blankingDistance', argument: 'BD', type: 'number', limit: numberRange(0.1, 10) },
      { apiName: 'coordinateSystem', argument: 'COORD', type: 'values', values: ['BEAM', 'VEHICLE'] },
      dataStream,
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [192] },
      powerLevel,
    ],
  },
  ADCPSettings: {
    subCommands: [
      setCommand('setAdcp', 'SETADCP'),
      getCommand('getAdcp', 'GETADCP'),
      limitsCommand('getAdcpLimits', 'GETADCPLIM'),
    ],
    parameters: [
      {
        apiName: 'coordinateSystem',
        argument: 'COORD',
        type: 'values',
        values: ['BEAM', 'VEHICLE', 'ENU', 'NED'],
      },
      // 1: the vehicle's velocity from the INS is removed
      { apiName: 'mode', argument: 'MODE', type: 'values', values: [0, 1] },
      { apiName: 'mapBins', argument: 'MAPBINS', type: 'number', values: [0, 1] },
      dataStream,
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [193] },
    ],
  },
  updateWaterTrack: {
    subCommands: [setCommand('updateWaterTrack', 'UPDATEWT')],
    parameters: [
      { apiName: 'mode', argument: 'MODE', type: 'values', values: ['FIXED', 'ESTCUR'] },
      { apiName: 'currentX', argument: 'CURX', type: 'number', limit: numberRange(-10, 10) },
      { apiName: 'currentY', argument: 'CURY', type: 'number', limit: numberRange(-10, 10) },
      { apiName: 'currentZ', argument: 'CURZ', type: 'number', limit: numberRange(-10, 10) },
    ],
  },
  updateWaterTrackLimits: {
    subCommands: [limitsCommand('updateWaterTrackLimits', 'UPDATEWTLIM')],
    parameters: [
      { apiName: 'mode', argument: 'MODE', type: 'values', values: ['FIXED', 'ESTCUR'] },
      { apiName: 'currentX', argument: 'CURX', type: 'number' },
      { apiName: 'currentY', argument: 'CURY', type: 'number' },
      { apiName: 'currentZ', argument: 'CURZ', type: 'number' },
    ],
  },
  updatePos: {
    subCommands: [setCommand('updatePos', 'UPDATEPOS')],
    parameters: [
      { apiName: 'x', argument: 'X', type: 'number', limit: numberRange(-99999, 99999) },
      { apiName: 'y', argument: 'Y', type: 'number', limit: numberRange(-99999, 99999) },
      { apiName: 'dx', argument: 'DX', type: 'number', limit: numberRange(-99999, 99999) },
      { apiName: 'dy', argument: 'DY', type: 'number', limit: numberRange(-99999, 99999) },
      { apiName: 'longitude', argument: 'LONG', type: 'number', limit: numberRange(-180, 180) },
      { apiName: 'latitude', argument: 'LAT', type: 'number', limit: numberRange(-90, 90) },
    ],
  },
  updatePosLimits: {
    subCommands: [limitsCommand('updatePosLimits', 'UPDATEPOSLIM')],
    parameters: [
      { apiName: 'x', argument: 'X', type: 'number' },
      { apiName: 'y', argument: 'Y', type: 'number' },
      { apiName: 'dx', argument: 'DX', type: 'number' },
      { apiName: 'dy', argument: 'DY', type: 'number' },
      { apiName: 'longitude', argument: 'LONG', type: 'number' },
      { apiName: 'latitude', argument: 'LAT', type: 'number' },
    ],
  },
  navigationSettings: {
    subCommands: [
      setCommand('setNav', 'SETNAV'),
      getCommand('getNav', 'GETNAV'),
      limitsCommand('getNavLimits', 'GETNAVLIM'),
    ],
    parameters: [
      { apiName: 'outputFrequency', argument: 'FREQ', type: 'number', limit: numberRange(1, 100) },
      dataStream,
      { apiName: 'dataFormat', argument: 'DF', type: 'values', values: [220] },
      { apiName: 'useWaterTrack', argument: 'USEWT', type: 'values', values: ['OFF', 'ON'] },
    ],
  },
  applyAHRS: {
    subCommands: [setCommand('applyAhrs', 'APPLYAHRS')],
    parameters: [{ apiName: 'type', argument: 'TYPE', type: 'values', values: ['NORMAL', 'DR'] }],
  },
  getLimitsApplyAHRS: {
    subCommands: [limitsCommand('applyAhrsLimits', 'APPLYAHRSLIM')],
    parameters: [{ apiName: 'type', argument: 'TYPE', type: 'values', values: ['NORMAL', 'DR'] }],
  },
  applyNAV: {
    subCommands: [setCommand('applyNav', 'APPLYNAV')],
    parameters: [{ apiName: 'useWaterTrack', argument: 'USEWT', type: 'values', values: ['OFF', 'ON'] }],
  },
  applyNavLimits: {
    subCommands: [limitsCommand('applyNavLimits', 'APPLYNAVLIM')],
    parameters: [{ apiName: 'useWaterTrack', argument: 'USEWT', type: 'values', values: ['OFF', 'ON'] }],
  },
  applyTag: {
    subCommands: [setCommand('applyTag', 'APPLYTAG')],
    parameters: [{ apiName: 'name', argument: 'NAME', type: 'string' }],
  },
  dvlBootModeEnable: {
    subCommands: [setCommand('dvlBootModeEnable', 'DVL_BOOT_MODE_ENABLE')],
    parameters: [],
  },
  dvlBootModeDisable: {
    subCommands: [setCommand('dvlBootModeDisable', 'DVL_BOOT_MODE_DISABLE')],
    parameters: [],
  },
  listConfiguration: {
    subCommands: [subCommand('listConfiguration', 'LISTCFG', 'LIST', 'multipleLinesValuesOK')],
    parameters: [],
  },
} as const satisfies CommandTable;

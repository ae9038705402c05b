/*
 * Holds the documentation texts of the configuration commands, keyed by command id, in five groups
 * that are merged into one exported object. Each group is checked with `satisfies`, which keeps
 * the exact ids in the type, so that documentFamily's parameter type can reveal an id that the
 * table has and the texts lack. Texts are written only where the defaults do not do:
 * documentFamily derives the missing command descriptions from docName and the missing parameter
 * texts from the API name. Keyword texts that a primary and a secondary plan have in common are
 * defined once and referenced by both entries.
 */
import { command, exchange, firmware, float, integer, limitsNote, named, type SharedTexts } from './texts';

/**
 * Sets no access level, so an entry that needs one adds it after the spread, as oscilloscope does
 * with Developer. The sort index sets no order in this object.
 */
const configuration = (sortIndex: number) => ({ section: 'CONFIGURATION', sortIndex }) as const;
/**
 * Adds Admin for the whole entry. To restrict a single parameter instead, put access on that
 * parameter, as VD does in deploymentPlanParameters.
 */
const adminConfiguration = (sortIndex: number) => ({ ...configuration(sortIndex), access: 'Admin' }) as const;

/** The entries are outdated since these firmware versions. */
const outdated = { access: 'Developer', deprecated: firmware(2169, 3043, 7010, 8000) } as const;

/**
 * A parameter text is a plain string or an object with further fields. DIAVG, MV and DIBURST
 * spread `outdated` after their number text, which adds the access level and the deprecation to
 * the description and unit. For VD, each key is the number sent, followed by its name and
 * explanation: 2 stands for beam134, that is beams 1, 3 and 4. The two clock entries write no
 * parameters, so theirs are all described by API name. A keyword that matches no parameter in the
 * table is never read, so a misspelled one has no effect.
 */
const plans = {
  clockSettings: {
    ...configuration(30),
    scope: ['COMMAND', 'RETRIEVAL'],
    docName: 'Clock settings',
    description: 'Date and time of the instrument.',
  },
  clockAsString: {
    ...configuration(32),
    scope: ['COMMAND', 'RETRIEVAL'],
    docName: 'Clock settings as strings',
    description: 'Date and time of the instrument as text.',
  },
  deploymentPlanParameters: {
    ...configuration(50),
    docName: 'Deployment plan parameters',
    description: 'What is measured in a deployment, how often, and the name of the recording.',
    note: limitsNote('GETPLANLIM'),
    parameters: {
      MIAVG: integer('Interval of the average measurements', 's'),
      AVG: 'Measure averages',
      DIAVG: { ...integer('Depth interval of the average measurements', 'm'), ...outdated },
      VD: {
        ...named('Vertical direction', {
          0: ['beam123', 'Beams 1, 2 and 3'],
          1: ['beam124', 'Beams 1, 2 and 4'],
          2: ['beam134', 'Beams 1, 3 and 4'],
          3: ['beam234', 'Beams 2, 3 and 4'],
        }),
        access: 'Admin',
      },
      MV: { ...integer('Maximum vertical velocity', 'cm/s'), ...outdated },
      BURST: { description: 'Measure bursts', descriptionCommand: ['1 to measure bursts, otherwise 0.'] },
      MIBURST: integer('Interval of the bursts', 's'),
      DIBURST: { ...integer('Depth interval of the bursts', 'm'), ...outdated },
      SO: {
        description: 'Write the data to the serial line',
        descriptionCommand: ['1 to write the data to the serial line, otherwise 0.'],
      },
      FREQ: integer('Frequency', 'kHz'),
      NSTT: { ...integer('Number of time slot tables'), validFwVersion: firmware(2200.2, 3043, 7016, 8000) },
    },
  },
  alternatingPlan: {
    ...configuration(52),
    docName: 'Alternating plan',
    description: 'Alternates between the primary and the secondary plan.',
    parameters: {
      EN: 'Use both plans',
      PLAN: integer('Time for the primary plan'),
      IDLE: integer('Pause after the primary plan'),
      PLAN1: integer('Time for the secondary plan'),
      IDLE1: integer('Pause after the secondary plan'),
    },
  },
  seasonalSampling: {
    ...adminConfiguration(1360),
    docName: 'Seasonal sampling',
    description: [
      'The measurement starts with the settings of SETPLAN and SETCP. At the start of each period, it switches to the settings of SETPLAN1 and SETCP1, and at the end of the period back to SETPLAN and SETCP.',
      'There are three periods. The second and the third can be left out.',
    ],
    parameters: Object.fromEntries(
      ['', '2', '3'].flatMap((period) => {
        // START, END and the descriptions need a visible number, so the first period becomes 1
        // here. EN is built from the raw `period` instead; using `number` there would change the
        // keyword of the first period, and its text would no longer be found.
        const number = period || '1';
        // The double quotes belong to the text shown to the reader, as part of the format in which
        // the date is sent.
        const descriptionCommand = ['"yyyy-mm-dd hh:mm:ss"'];
        // Each period returns three pairs, and flatMap joins them into the flat list of nine that
        // Object.fromEntries needs; with map, the pairs would stay nested. The second period gives
        // EN2, START2 and END2. Only the EN keywords have a default, and its value 0 leaves the
        // period unused.
        return [
          [`EN${period}`, { description: `Use period ${number}`, defaultValue: 0 }],
          [`START${number}`, { description: `Start of period ${number}`, descriptionCommand }],
          [`END${number}`, { description: `End of period ${number}`, descriptionCommand }],
        ];
      }),
    ),
  },
} as const satisfies SharedTexts;

/**
 * Both spectrum entries reference this object, so a change applies to the primary and the
 * secondary plan. CH is read digit by digit in decimal and is not a bitmask: 134 names three
 * beams.
 */
const spectrum = {
  EN: 'Record the spectrum',
  CH: integer([
    'Beams that are used if the bandwidth is not FULL',
    'A digit for each: 134 for the beams 1, 3 and 4.',
  ]),
} as const;

/**
 * Most entries here leave their parameters to the lookup by API name, so the same setting gets the
 * same text in each mode. A text written in an entry replaces the common one entirely, without
 * merging fields, as PL does for bottomTrackHardware. Command descriptions lower only the first
 * letter of docName: for loweredADCP, a command that sets it, among several, reads "Set lowered
 * ADCP settings". A table entry with a single subcommand uses docName unchanged.
 */
const measurement = {
  averageModeSettings: {
    ...configuration(60),
    docName: 'Average mode settings',
    description: 'Settings of the average measurements.',
    note: limitsNote('GETAVGLIM'),
  },
  burstSettings: {
    ...configuration(70),
    docName: 'Burst settings',
    description: 'Settings of the bursts.',
    note: limitsNote('GETBURSTLIM'),
  },
  burstHR: {
    ...configuration(72),
    docName: 'High-resolution burst settings',
    description: 'Settings of the high-resolution bursts.',
    note: limitsNote('GETBURSTHRLIM'),
  },
  bottomTrackSettings: {
    ...configuration(80),
    docName: 'Bottom track settings',
    description: 'Settings of the bottom track.',
    note: limitsNote('GETBTLIM'),
  },
  bottomTrackHardware: {
    ...adminConfiguration(1020),
    docName: 'Bottom track hardware settings',
    description: 'Hardware settings of the bottom track.',
    parameters: { PL: 'Power level' },
  },
  echosounderSettings: {
    ...configuration(90),
    docName: 'Echosounder settings',
    description: 'Settings of the echosounder, for up to three frequencies.',
    note: limitsNote('GETECHOLIM'),
  },
  loweredADCP: {
    ...configuration(95),
    docName: 'Lowered ADCP settings',
    description: 'Settings for an instrument that is lowered from a ship.',
  },
  triggerSettings: {
    ...configuration(100),
    docName: 'Trigger settings',
    description: 'What triggers a measurement.',
  },
  triggerSettingsSecondary: {
    ...configuration(101),
    docName: 'Trigger settings for secondary plan',
    description: 'What triggers a measurement of the secondary plan.',
  },
  spectrumSettings: {
    ...adminConfiguration(190),
    docName: 'Frequency spectrum settings',
    description: 'The spectrum analyzer shows noise and interference from outside.',
    parameters: spectrum,
  },
  spectrumSecondaryPlan: {
    ...adminConfiguration(191),
    docName: 'Frequency spectrum settings for secondary plan',
    description:
      'The spectrum analyzer shows noise and interference from outside, during the secondary plan.',
    parameters: spectrum,
  },
} as const satisfies SharedTexts;

/**
 * Used for the waves of both plans. DF has its own text because its list holds the wave formats:
 * 501, for example, is shown with the name WaveNMEA. Since the text is written here, the common
 * text for that API name is not consulted.
 */
const waveTelemetry = {
  EN: 'Send wave data',
  DF: named(['Data format', 'The same formats as for the other telemetry.'], {
    500: ['WaveQV3HS', 'Binary format'],
    501: ['WaveNMEA', 'Wave NMEA format'],
    502: ['WaveGravik', 'Legacy binary format'],
  }),
  TWAP: 'Parameter estimates',
  TEDS: 'Energy density spectrum',
  TWBS: 'Wave band estimates',
  TFS: 'Fourier spectrum',
  TWDR: 'Wave direction',
} as const;

/**
 * In the waveTelemetry entry, the key is the command id, while the value of `parameters` is the
 * constant above; the shared name does not make the entry refer to itself. Entries for the
 * secondary plan take the sort index right after their primary one, such as 995 and 996.
 */
const telemetry = {
  telemetryAvg: {
    ...configuration(380),
    docName: 'Average mode telemetry settings',
    description: 'What the telemetry contains for the average measurements.',
    note: limitsNote('GETTMAVGLIM'),
  },
  telemetryBurst: {
    ...configuration(390),
    docName: 'Burst mode telemetry settings',
    description: 'What the telemetry contains for the bursts.',
    note: limitsNote('GETTMBURSTLIM'),
    parameters: { NS: integer('Number of samples'), ENAVG: 'Average over the samples' },
  },
  telemetryBt: {
    ...configuration(400),
    docName: 'Bottom track telemetry settings',
    description: 'What the telemetry contains for the bottom track.',
  },
  telemetryAltimeter: {
    ...configuration(410),
    docName: 'Altimeter telemetry settings',
    description: 'What the telemetry contains for the altimeter.',
    parameters: { DF: 'Data format' },
  },
  waveProcessingSettings: {
    ...configuration(990),
    docName: 'Wave processing settings',
    description: 'How waves are calculated from the measurements.',
  },
  waveProcessingSettingsAlternating: {
    ...configuration(991),
    docName: 'Wave processing settings for secondary plan',
    description: 'How waves are calculated from the measurements of the secondary plan.',
  },
  waveTelemetry: {
    ...configuration(995),
    docName: 'Wave telemetry settings',
    description: 'What the telemetry contains for the waves.',
    parameters: waveTelemetry,
  },
  waveTelemetryAltPlan: {
    ...configuration(996),
    docName: 'Wave telemetry settings for secondary plan',
    description: 'What the telemetry contains for the waves that the secondary plan measures.',
    parameters: waveTelemetry,
  },
} as const satisfies SharedTexts;

/**
 * The reply to BEAMCFGLIST gives its values in the order of the parameters below it: 1 is BEAM,
 * 25.00 is THETA, and the final 0 is DIA. BEAMIMPLIST names the wanted keywords, so BEAM,P0
 * returns just 1,60.0. With P0=60 and P1=0.1, the other coefficients zero and x = 10, the
 * impedance formula gives 60 + 0.1 · 10 = 61. The docName of secMisc begins with an abbreviation,
 * which keeps its capitals inside a generated sentence: "Set SEC settings".
 */
const instrument = {
  externalSensorSettings: {
    ...configuration(135),
    docName: 'External sensor settings',
    description: 'The sensor that is connected to the instrument, and its power.',
    parameters: { EN: 'Use the sensor', TYPE: 'Sensor' },
  },
  instrumentMainSettings: {
    ...configuration(160),
    docName: 'Instrument settings',
    description: 'Serial line, LED, orientation and timeouts.',
    note: limitsNote('GETINSTLIM'),
  },
  instrumentUserSettings: {
    ...configuration(170),
    docName: 'Instrument user settings',
    description: 'The pressure offset, the magnetic declination, and the hard iron of the housing.',
    descriptionCommand: ['Send SAVE,USER after a change.'],
    parameters: {
      POFF: float('Pressure offset', 'dBar'),
      DECL: float('Magnetic declination', 'deg'),
      HX: integer('Hard iron X', 'gauss'),
      HY: integer('Hard iron Y', 'gauss'),
      HZ: integer('Hard iron Z', 'gauss'),
    },
  },
  softwareMetaData: {
    ...adminConfiguration(1395),
    docName: 'Software metadata',
    description: 'The version of the software that configured the instrument.',
  },
  networkTimeSync: {
    ...configuration(180),
    docName: 'Network time synchronization',
    description: "The source of the instrument's time.",
    parameters: { NONE: 'No synchronization' },
  },
  precisionTimeProtocol: {
    ...configuration(182),
    docName: 'Precision time protocol',
    description: 'Settings of the precision time protocol.',
    parameters: { EN: 'Use of the protocol', OFFSET: 'Offset' },
  },
  oscilloscope: {
    ...configuration(1015),
    access: 'Developer',
    docName: 'Oscilloscope settings',
    description: 'Turns the oscilloscope on and off.',
  },
  powerHardware: {
    ...adminConfiguration(1016),
    docName: 'Power hardware',
    description: 'Turns the power circuits of the instrument on and off.',
  },
  secMisc: {
    ...adminConfiguration(1234),
    docName: 'SEC settings',
    description: 'Marks the recorder for the SEC.',
  },
  beamConfiguration: {
    ...adminConfiguration(1370),
    docName: 'Beam configuration',
    description: [
      'Stores the properties of the beams on the sensor board. Give all parameters, then send CALSAVE to store them in non-volatile memory.',
      'Theta and phi are the direction of the beam, in spherical coordinates on the XYZ axes of the instrument.',
      'BEAMCFGSET is for production only. BEAMCFGLIST returns the configuration.',
    ],
    commands: {
      BEAMCFGSET: command(
        'Set beam configuration',
        exchange('BEAMCFGSET,BEAM=1,THETA=25,PHI=0,FREQ=1000,BW=250,BRD=1,HWBEAM=1,ZNOM=60,DIA=0', 'OK'),
      ),
      BEAMCFGLIST: command(
        'Get beam configuration',
        exchange('BEAMCFGLIST,BEAM=1', '1,25.00,0.00,1000,250,1,1,60.00,0', 'OK'),
      ),
    },
    parameters: {
      BEAM: integer('Beam number'),
      THETA: float('Theta angle', 'deg'),
      PHI: float('Phi angle', 'deg'),
      FREQ: integer('Beam frequency', 'kHz'),
      BW: integer('Beam bandwidth', 'kHz'),
      BRD: integer('The board index.'),
      HWBEAM: integer('The corresponding hardware beam number '),
      ZNOM: float('The nominal transducer impedance', 'Ohm'),
      DIA: integer('Transducer diameter in mm. If 0, default from FW is used.', 'mm'),
    },
  },
  beamImpedance: {
    ...adminConfiguration(1380),
    docName: 'Beam impedance',
    description: [
      'Z(f, T) = P0 + P1 x + P2 x² + P3 x³ + P4 x⁴ + T1 (T - 22.0)',
      'Z: impedance',
      'f: frequency',
      'x: frequency relative to the center frequency of the polynomial',
      'T: temperature of the water',
    ],
    commands: {
      BEAMIMPSET: command('Set beam impedance', exchange('BEAMIMPSET,BEAM=1,P0=60,P1=0.1', 'OK')),
      BEAMIMPLIST: command('Get beam impedance', exchange('BEAMIMPLIST,BEAM,P0', '1,60.0', 'OK')),
    },
    parameters: {
      BEAM: integer('Beam number'),
      ...Object.fromEntries(
        ['P0', 'P1', 'P2', 'P3', 'P4'].map((keyword) => [keyword, 'Polynomial coefficient for impedance']),
      ),
    },
  },
  customSWParameters: {
    ...adminConfiguration(1390),
    docName: 'Custom SW parameters',
    description: [
      'STORENVOL stores the parameters in non-volatile memory, and LOADNVOL loads them.',
      'More parameters may be added in future firmware.',
    ],
    parameters: { FC: integer('File counter') },
  },
} as const satisfies SharedTexts;

/**
 * Writes out section and access because both helpers above set the section to CONFIGURATION. The
 * text for WBSN replaces the description that would be generated from docName. SN alone has a
 * written text; other parameters are described by API name.
 */
const production = {
  instrumentNameAndNumber: {
    section: 'PRODUCTION',
    access: 'Admin',
    sortIndex: 1220,
    docName: 'Instrument name and number',
    description: 'Sets the name and the serial number of the instrument.',
    commands: { WBSN: command('Set instrument name and ID', 'WBSN,SN=4321,STR="Survey"') },
    parameters: { SN: integer('Serial number') },
  },
} as const satisfies SharedTexts;

/**
 * The ids must stay unique across the five groups: a repeated one would silently take its texts
 * from the later group, and the two entries would not be merged.
 */
export const configurations = { ...plans, ...measurement, ...telemetry, ...instrument, ...production };

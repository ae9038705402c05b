import type { TalvaneTexts } from './texts';

const dataStream = (sensor: string) =>
  ({ description: `Data stream settings for ${sensor}`, defaultValue: 'ON' }) as const;

const dataFormat = (sensor: string, id: number, name: string) => ({
  description: `Data format for ${sensor} data stream`,
  defaultValue: id,
  values: { [id]: `Korvel binary ${name} format.` },
});

const streams =
  'The data stream is sent to both ports (ON), only to the command port (CMD), only to the data port (DATA), or not at all (OFF).';

const power = {
  description: 'Power level (range -20.0 dB to 0.0 dB, -100 dB to switch off transmit).',
  unit: 'dB',
  defaultValue: 0,
} as const;

const meters = (description: string) => ({ description, unit: 'm' });
const degrees = (description: string) => ({ description, unit: 'deg' });
const speed = (description: string) => ({ description, unit: 'm/s' });

const onOff = { 0: 'Off', 1: 'On' } as const;

/** Position, mounting and interfaces of the instrument. */
const surroundings = {
  instrumentSettings: {
    docName: 'Instrument settings',
    section: 'CONFIGURATION',
    sortIndex: 150,
    description: 'The mode of the instrument, and how it is mounted.',
    parameters: {
      TYPE: {
        description: 'Instrument mode',
        values: { SENSORS: 'Sensor data only', NAV: 'Sensor data and navigation' },
      },
      ROTXY: degrees("Angle from the vessel's forward axis to the X-direction of the instrument"),
      ROTYZ: degrees('Mounting angle in the YZ plane'),
      ROTXZ: degrees('Mounting angle in the XZ plane'),
      LED: 'LED of the instrument',
    },
  },
  missionSettings: {
    docName: 'Mission settings',
    section: 'CONFIGURATION',
    sortIndex: 160,
    description: 'Settings that depend on the location, the water and the mission.',
    parameters: {
      POFF: { description: 'Local atmospheric pressure', unit: 'dBar' },
      LONG: degrees('Initial longitude (9999 if unknown)'),
      LAT: degrees('Initial latitude (9999 if unknown)'),
      DECL: degrees('Magnetic declination'),
      RANGE: meters('Maximum range expected for DVL and altimeter'),
      BD: meters('Blanking distance'),
      SV: speed('Speed of sound (0 to have it calculated from temperature and salinity)'),
      SA: { description: 'Salinity: 0 in fresh water, about 35 in the ocean', unit: 'ppt' },
    },
  },
  gnssSettings: {
    docName: 'GNSS settings',
    section: 'CONFIGURATION',
    sortIndex: 280,
    validFwVersion: [{ major: 5, minor: 0 }],
    description:
      "The position of the GNSS antenna relative to the instrument, in the instrument's XYZ system.",
    parameters: {
      LX: meters('Lever arm, X'),
      LY: meters('Lever arm, Y'),
      LZ: meters('Lever arm, Z'),
      ROTXY: degrees('Heading offset between instrument and GNSS'),
    },
  },
  usblSettings: {
    docName: 'USBL settings',
    section: 'CONFIGURATION',
    sortIndex: 282,
    validFwVersion: [{ major: 5, minor: 0 }],
    description: [
      "The position of the USBL transponder relative to the instrument, in the instrument's XYZ system, and the initial position of the transceiver.",
    ],
    parameters: {
      LX: meters('Lever arm, X'),
      LY: meters('Lever arm, Y'),
      LZ: meters('Lever arm, Z'),
      LONG: degrees('Longitude of the transceiver (9999 if unknown)'),
      LAT: degrees('Latitude of the transceiver (9999 if unknown)'),
    },
  },
  ethernetSettings: {
    docName: 'Ethernet settings',
    section: 'CONFIGURATION',
    sortIndex: 300,
    description: [
      'The network settings of the instrument.',
      'They may take effect only after they have been saved and the instrument has restarted. (Ref SAVE and REBOOT)',
    ],
    parameters: {
      IPMETHOD: {
        description: 'Where the IP address comes from',
        values: { DHCP: 'Assigned by a DHCP server', STATIC: 'Fixed, set with IP' },
      },
      IP: 'Fixed IP address',
      NETMASK: 'Subnet mask',
      GATEWAY: 'Gateway',
      PASSWORD: 'Password of the command port',
    },
  },
  udpSettings: {
    docName: 'UDP settings',
    section: 'CONFIGURATION',
    sortIndex: 302,
    description: 'Where the instrument sends its data by UDP.',
    parameters: {
      IP: 'IP address of the receiver',
      PORT: 'Port of the receiver',
      EN: 'Send data by UDP',
    },
  },
  setClockAsString: {
    docName: 'Clock settings as strings',
    section: 'CONFIGURATION',
    sortIndex: 310,
    description: 'The clock of the instrument, in UTC.',
    commands: {
      SETCLOCKSTR: { description: ['Sets the clock. The format is yyyy-MM-dd HH:mm:ss, in UTC.'] },
      GETCLOCKSTR: { description: ['Reads the clock. The format is yyyy-MM-dd HH:mm:ss, in UTC.'] },
    },
    parameters: {
      TIME: {
        description: 'Date  as string',
        descriptionCommand: ['Date and time in the format yyyy-MM-dd HH:mm:ss, in UTC.'],
      },
    },
  },
} as const satisfies TalvaneTexts;

/** Measurements with sound. */
const acoustics = {
  altimeterSettings: {
    docName: 'Altimeter settings',
    section: 'CONFIGURATION',
    sortIndex: 210,
    description: ['Settings of the altimeter.', streams],
    parameters: {
      PL: power,
      DS: dataStream('altimeter'),
      DF: dataFormat('altimeter', 170, 'altimeter'),
    },
  },
  triggerSettings: {
    docName: 'Trigger settings',
    section: 'CONFIGURATION',
    sortIndex: 215,
    description: [
      'What triggers a measurement, and how often the altimeter or the current profile is measured instead of the bottom track.',
    ],
    parameters: {
      SRC: {
        description: 'Trigger source',
        values: {
          INTERNAL: 'The instrument triggers itself at the frequency FREQ',
          EXTRISE: 'Rising edge of the external signal',
          EXTFALL: 'Falling edge of the external signal',
          EXTEDGES: 'Both edges of the external signal',
          COMMAND: 'The command TRIG',
        },
      },
      FREQ: {
        description: [
          'Internal trigger frequency',
          'The maximum frequency decreases as the mission range increases.',
        ],
        unit: 'Hz',
      },
      ALTI: 'Every Nth measurement is an altimeter measurement (0 for none)',
      CP: 'Every Nth measurement is a current profile (0 for none)',
    },
  },
  bottomTrackSettings: {
    docName: 'Bottom track settings',
    section: 'CONFIGURATION',
    sortIndex: 220,
    description: ['Settings of the bottom track and of the water track that is measured with it.', streams],
    parameters: {
      MODE: {
        description: ['Mode', 'Other settings may change with the mode. CRAWLER has no water track.'],
        values: {
          FAST_ACQ: 'Finds the bottom quickly',
          CRAWLER: 'For slow vehicles on the bottom',
          AUTO: 'Switches between FAST_ACQ and CRAWLER, depending on velocity and distance',
          NORMAL: 'The standard mode for AUVs',
        },
      },
      VR: {
        ...speed('Velocity range along the beam'),
        description: ['Velocity range along the beam', 'CRAWLER accepts 0.05 to 0.4 m/s.'],
      },
      WT: 'Measure the water track',
      PL: power,
      PLMODE: {
        description: 'Choice of the power level',
        values: { MAX: 'The highest available', USER: 'The power level PL' },
      },
      DS: dataStream('bottom track'),
      DF: {
        ...dataFormat('bottom track', 180, 'bottom track'),
        values: { 180: 'Korvel binary bottom track format.' },
      },
      BW: {
        description: 'Bandwidth',
        values: {
          BROAD: '25 % of the main frequency',
          NARROW: '6.25 % of the main frequency, not for CRAWLER',
        },
      },
      WTFOMTH: 'Threshold for the figure of merit of the water track',
    },
  },
  bottomTrackHardware: {
    docName: 'Bottom track bandwidth',
    section: 'CONFIGURATION',
    sortIndex: 221,
    description: [
      'Bandwidth of the bottom track.',
      'For firmware from 4.2.2 to before 5.0.0. From 5.0.0, use SETBT instead.',
    ],
    parameters: {
      EN: 'Use this bandwidth',
      BW: { description: 'Bandwidth', unit: '%', values: { 6.25: 'Narrowband', 25: 'Broadband' } },
    },
  },
  waterTrackSettings: {
    docName: 'Water track settings',
    section: 'CONFIGURATION',
    sortIndex: 222,
    description: [
      'How the navigation uses the water track, and the initial water current.',
      'The current is given in the NED frame.',
    ],
    parameters: {
      MODE: {
        description: 'Use of the water track',
        values: { FIXED: 'The current is fixed', ESTCUR: 'The current is estimated' },
      },
      CURX: speed('Current to the north'),
      CURY: speed('Current to the east'),
      CURZ: speed('Current downwards'),
    },
  },
  setCurrentProfile: {
    docName: 'Current profile settings',
    section: 'CONFIGURATION',
    sortIndex: 230,
    description: ['Settings of the current profile. SETTRIG sets how often it is measured.', streams],
    parameters: {
      RANGE: meters('Range'),
      CS: meters('Cell size'),
      BD: meters('Blanking distance'),
      COORD: 'Coordinate system of the velocities',
      DS: dataStream('current profile'),
      DF: dataFormat('current profile', 192, 'current profile'),
      PL: power,
    },
  },
  ADCPSettings: {
    docName: 'ADCP settings',
    section: 'CONFIGURATION',
    sortIndex: 232,
    validFwVersion: [{ major: 4, minor: 2 }],
    description: [
      'Settings of the ADCP: the current profile with the motion of the vehicle removed.',
      streams,
    ],
    parameters: {
      COORD: 'Coordinate system of the velocities',
      MODE: {
        description: 'Mode',
        values: { 0: 'Velocities as measured', 1: 'Vehicle motion removed, using velocity from INS' },
      },
      MAPBINS: { description: 'Vertical bin mapping', values: onOff },
      DS: dataStream('ADCP'),
      DF: dataFormat('ADCP', 193, 'ADCP'),
    },
  },
  spectrumSettings: {
    docName: 'Spectrum settings',
    section: 'CONFIGURATION',
    access: 'Admin',
    sortIndex: 290,
    validFwVersion: [{ major: 5, minor: 0 }],
    description: 'Settings of the spectrum analyzer.',
    parameters: { BW: { description: 'Bandwidth', values: { BROAD: 'Broadband', NARROW: 'Narrowband' } } },
  },
} as const satisfies TalvaneTexts;

/** Measurements of the other sensors, and values that are calculated from all sensors. */
const sensors = {
  AHRSSettings: {
    docName: 'AHRS settings',
    section: 'CONFIGURATION',
    sortIndex: 200,
    description: [
      'Settings of the AHRS.',
      'Unless its mode is fixed, the AHRS estimates the magnetic distortion during the measurement.',
      streams,
    ],
    parameters: {
      FREQ: { description: 'Output frequency', type: 'integer', unit: 'Hz', defaultValue: 10 },
      MODE: {
        description: 'AHRS mode',
        defaultValue: 0,
        values: {
          0: 'Fixed hard iron / soft iron',
          1: 'Hard iron estimation',
          2: 'Hard and soft iron estimation',
        },
      },
      DS: dataStream('AHRS'),
      DF: dataFormat('AHRS', 210, 'AHRS'),
      TYPE: {
        description: 'AHRS type',
        access: 'Admin',
        defaultValue: 'NORMAL',
        values: {
          NORMAL: 'Normal AHRS operation',
          DR: 'Dead reckoning of heading. Utilizes gyro only, no magnetics input.',
        },
      },
    },
  },
  fieldCal: {
    docName: 'Field calibration settings',
    section: 'CONFIGURATION',
    sortIndex: 201,
    description: 'What the field calibration estimates. (Ref FIELDCAL)',
    parameters: {
      MODE: {
        description: 'Field calibration mode',
        defaultValue: 2,
        values: { 1: 'Hard iron estimation', 2: 'Hard and soft iron estimation' },
      },
    },
  },
  fastPressureSettings: {
    docName: 'Fast pressure settings',
    section: 'CONFIGURATION',
    sortIndex: 240,
    validFwVersion: [{ major: 4, minor: 0 }],
    description: ['Settings of the fast pressure sensor.', streams],
    parameters: {
      EN: { description: 'Fast sampling of the pressure', values: onOff },
      SR: { description: 'Sampling rate', unit: 'Hz' },
      DS: dataStream('fast pressure'),
      DF: dataFormat('fast pressure', 150, 'fast pressure'),
    },
  },
  IMUSettings: {
    docName: 'IMU settings',
    section: 'CONFIGURATION',
    sortIndex: 250,
    description: ['Settings of the inertial measurement unit.', streams],
    parameters: {
      FREQ: { description: 'Output frequency (always 100 Hz)', unit: 'Hz' },
      DS: dataStream('IMU'),
      DF: dataFormat('IMU', 130, 'IMU'),
    },
  },
  magnetometerSettings: {
    docName: 'Magnetometer settings',
    section: 'CONFIGURATION',
    sortIndex: 260,
    description: ['Settings of the magnetometer, and where the declination comes from.', streams],
    parameters: {
      FREQ: { description: 'Sample frequency (always 75 Hz)', unit: 'Hz' },
      METHOD: {
        description: 'Source of the magnetic declination',
        values: {
          AUTO: 'WMM if the initial position is set, otherwise OFF',
          OFF: 'The value set with SETMISSION,DECL',
          WMM: 'The World Magnetic Model; needs the initial position (SETMISSION,LONG,LAT)',
        },
      },
      DS: dataStream('magnetometer'),
      DF: dataFormat('magnetometer', 135, 'magnetometer'),
    },
  },
  magnetometerExtra: {
    docName: 'Magnetometer coordinate system',
    section: 'CONFIGURATION',
    access: 'Admin',
    sortIndex: 261,
    description: 'The coordinate system of the magnetometer data.',
    parameters: {
      CS: {
        description: 'Coordinate system',
        values: { VEHICLE: 'Coordinate system of the vehicle', MAG: 'Coordinate system of the magnetometer' },
      },
    },
  },
  magnetometerCalibration: {
    docName: 'Magnetometer calibration',
    section: 'CALIBRATION',
    sortIndex: 100,
    description: [
      'The correction for hard iron (a vector) and soft iron (a matrix).',
      'A calibration overwrites all these values. Save them, or they are lost when the instrument is powered off. (Ref SAVE,MAGCAL)',
    ],
    parameters: {
      HX: 'Hard iron, X',
      HY: 'Hard iron, Y',
      HZ: 'Hard iron, Z',
      M11: 'Matrix, row 1, column 1',
      M12: 'Matrix, row 1, column 2',
      M13: 'Matrix, row 1, column 3',
      M21: 'Matrix, row 2, column 1',
      M22: 'Matrix, row 2, column 2',
      M23: 'Matrix, row 2, column 3',
      M31: 'Matrix, row 3, column 1',
      M32: 'Matrix, row 3, column 2',
      M33: 'Matrix, row 3, column 3',
    },
  },
  navigationSettings: {
    docName: 'Navigation settings',
    section: 'CONFIGURATION',
    sortIndex: 270,
    description: ['Settings of the inertial navigation.', streams],
    parameters: {
      FREQ: { description: 'Output frequency', unit: 'Hz' },
      DS: dataStream('INS'),
      DF: dataFormat('INS', 220, 'INS'),
      USEWT: 'Use water track in the navigation',
    },
  },
} as const satisfies TalvaneTexts;

export const configuration = { ...surroundings, ...acoustics, ...sensors };

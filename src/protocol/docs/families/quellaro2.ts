/*
 * Builds this family's command documentation from its command table and the shared texts, with one
 * shared entry adapted and several entries written here. The burst settings are the adapted entry:
 * they name the keywords that have no function on this instrument and describe the remaining
 * parameters anew. documentFamily receives the combined texts and returns the list that is
 * exported.
 */
import { quellaro2Commands } from '../../families/quellaro2';
import { documentFamily } from './document-family';
import { sharedTexts } from './shared-texts';
import { firmware, integer, limitsNote } from './texts';

/** This instrument has no fifth beam, and its bursts have neither altimeter nor bottom track. */
const notOnThisInstrument = ['VR5', 'ALTI', 'BT', 'DISV', 'ECHO', 'RAWALTI', 'ALTISTART', 'ALTIEND', 'HR5'];

/**
 * burstSettings keeps the other shared fields through its spread, but its parameters object
 * replaces the shared one completely, since that is not spread inside. A parameter text that
 * should survive from the shared entry must therefore be repeated here. The firmware lists hold
 * one version for each line of firmware: firmware(2200, 3043, 7016, 8000) gives four objects with
 * only a major number.
 */
export const quellaro2CommandDocs = documentFamily(quellaro2Commands, {
  ...sharedTexts,
  burstSettings: {
    ...sharedTexts.burstSettings,
    omitted: notOnThisInstrument,
    parameters: {
      CS: integer('Cell size', 'm'),
      BD: integer('Blanking distance', 'm'),
      DF: {
        type: 'enum',
        description: 'Data format',
        valuesDef: [{ value: 3, enumValue: 'DF3', description: 'Binary format, version 3' }],
      },
      PL: integer('Power level (range -20 dB to 0 dB, -100 dB to switch off transmit)', 'dB'),
      VP: {
        ...integer('Velocity precision', 'cm/s'),
        access: 'Developer',
        deprecated: firmware(2169, 3043, 7010, 8000),
      },
      VR: integer('Velocity range', 'm/s'),
      HR: {
        description: 'High resolution',
        descriptionCommand: ['1 for high-resolution bursts, otherwise 0.'],
        validFwVersion: firmware(2200, 3043, 7016, 8000),
      },
    },
  },
  pressureSensorInfo: {
    section: 'INFO',
    access: 'Admin',
    sortIndex: 384,
    docName: 'Get pressure sensor information',
    description: 'Returns the information that is stored in the pressure sensor.',
  },
  avgZCell: {
    section: 'CONFIGURATION',
    sortIndex: 62,
    docName: 'Average mode Z cell settings',
    description: 'Settings of the Z cell of the average measurements.',
    note: limitsNote('GETAVGZCELLLIM'),
  },
  inductiveModem: {
    section: 'CONFIGURATION',
    sortIndex: 415,
    docName: 'Inductive modem settings',
    description: 'Settings of the inductive modem.',
    parameters: { PL: 'Power level' },
  },
  impedanceCableCouplerTest: {
    section: 'INFO',
    access: 'Admin',
    sortIndex: 416,
    docName: 'Test cable coupler',
    description: 'Measures the impedance of the cable coupler of the inductive modem.',
    parameters: { Z: 'Impedance' },
  },
});

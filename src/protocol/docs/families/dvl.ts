import { dvlCommands } from '../../families/dvl';
import type { CommandDoc } from '../types';
import { documentFamily } from './document-family';
import { sharedTexts } from './shared-texts';
import { limitsNote } from './texts';

/** The link wakes the instrument; there is no command for it. */
const wakeProcessor: CommandDoc = {
  id: 'wakeProcessor',
  scope: 'ALL',
  sortIndex: 10,
  docName: 'Wake processor from sleep mode',
  sectionType: 'ACTION',
  description: [
    'Wakes the processor from sleep. An instrument that sleeps watches nothing but its serial line.',
    'The second break makes sure that one is seen, even when the instrument woke for another cause, such as an alarm of its clock.',
  ],
  docOnly: true,
  commands: {
    BREAK: {
      apiName: 'break',
      commandType: 'ACTION',
      sortIndex: 20,
      description: ['Wakes up the processor when it is in sleep mode'],
      exampleCommand: ['<wake-up characters> <100 ms> <break string> <300 ms> <break string>'],
      exampleAPI: ['Waking the instrument belongs to the link, and has no command function.'],
    },
  },
};

const documented = documentFamily(dvlCommands, {
  ...sharedTexts,
  clockMs: {
    section: 'INFO',
    sortIndex: 40,
    docName: 'Get clock with milliseconds',
    description: 'Tells date and time to the millisecond.',
  },
  clockMsString: {
    section: 'INFO',
    sortIndex: 42,
    docName: 'Get clock with milliseconds as string',
    description: 'Tells date and time to the millisecond, as text.',
  },
  errorNumber: {
    section: 'INFO',
    sortIndex: 332,
    docName: 'Get error number',
    description: 'Tells the number of the last error.',
  },
  errorString: {
    section: 'INFO',
    sortIndex: 334,
    docName: 'Get error text',
    description: 'Tells the text of the last error.',
  },
  instrumentUserSettings: {
    ...sharedTexts.instrumentUserSettings,
    description: 'Offset of the pressure, and how the instrument is mounted.',
    parameters: {
      ...sharedTexts.instrumentUserSettings.parameters,
      ROTXY: { description: 'Alignment offset', unit: 'deg' },
    },
  },
  dvlMainSettings: {
    section: 'CONFIGURATION',
    sortIndex: 60,
    docName: 'DVL settings',
    description:
      'What triggers the DVL, what it measures between the pings of its bottom track, and what the water is like.',
    note: limitsNote('GETDVLLIM'),
    parameters: {
      CP: 'Every Nth ping is one for the current profile (0 for none)',
      ALTI: 'Every Nth ping is one of the altimeter (0 for none)',
    },
  },
  fastPressureSettings: {
    section: 'CONFIGURATION',
    sortIndex: 110,
    docName: 'Fast pressure settings',
    description: 'Settings of the fast pressure measurement.',
    parameters: { SR: { description: 'Sampling rate', unit: 'Hz' }, DF: 'Data format' },
  },
  currentProfileSettings: {
    section: 'CONFIGURATION',
    sortIndex: 85,
    docName: 'Current profile settings',
    description: 'Settings of the current profile.',
    note: limitsNote('GETCURPROFLIM'),
    parameters: { DF: 'Data format' },
  },
  additionalOnlineDataFormats: {
    section: 'CONFIGURATION',
    sortIndex: 115,
    docName: 'Additional online data formats',
    description: 'More formats in which the data are put out while the instrument measures. 0 turns one off.',
  },
  altimeterSettings: {
    section: 'CONFIGURATION',
    sortIndex: 82,
    docName: 'Altimeter settings',
    description: 'Settings of the altimeter.',
    note: limitsNote('GETALTILIM'),
    parameters: { RANGE: { description: 'Range', unit: 'm' }, DF: 'Data format' },
  },
  startMeasurements: {
    section: 'ACTION',
    sortIndex: 230,
    docName: 'Start',
    description: 'Starts the measurement.',
  },
});

export const dvlCommandDocs = documented.toSpliced(5, 0, wakeProcessor);

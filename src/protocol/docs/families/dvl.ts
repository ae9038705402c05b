/*
 * Builds the documentation of the DVL commands by joining the command table with texts that are
 * keyed by entry name. The shared texts form the base, and the entries written here are laid over
 * them. documentFamily turns the table and the texts into a list, into which one hand-written,
 * documentation-only entry is then inserted. All of this runs once, when the module is first
 * loaded.
 */
import { dvlCommands } from '../../families/dvl';
import type { CommandDoc } from '../types';
import { documentFamily } from './document-family';
import { sharedTexts } from './shared-texts';
import { limitsNote } from './texts';

/** The connection wakes the instrument, so there is no command for this. */
const wakeProcessor: CommandDoc = {
  id: 'wakeProcessor',
  scope: 'ALL',
  sortIndex: 10,
  docName: 'Wake processor from sleep mode',
  sectionType: 'ACTION',
  description: [
    'Wakes the processor from sleep mode. An instrument in sleep mode responds only to its serial line.',
    'Send two breaks: the instrument might miss the first one if something else is waking it, such as a clock alarm.',
  ],
  docOnly: true,
  commands: {
    BREAK: {
      apiName: 'break',
      commandType: 'ACTION',
      sortIndex: 20,
      description: ['Wakes up the processor when it is in sleep mode'],
      exampleCommand: ['<wake-up characters> <100 ms> <break string> <300 ms> <break string>'],
      exampleAPI: [
        'There is no command function for this: the application wakes the instrument when it connects.',
      ],
    },
  },
};

/**
 * The order of the spreads decides which text wins: the shared texts come first, so an entry of
 * the same name below replaces the shared one as a whole. That is why instrumentUserSettings
 * spreads the shared entry again, and its parameters once more inside. Without the inner spread,
 * ROTXY would be the only parameter left with a text here.
 */
const documented = documentFamily(dvlCommands, {
  ...sharedTexts,
  clockMs: {
    section: 'INFO',
    sortIndex: 40,
    docName: 'Get clock with milliseconds',
    description: 'Returns the date and the time with milliseconds.',
  },
  clockMsString: {
    section: 'INFO',
    sortIndex: 42,
    docName: 'Get clock with milliseconds as string',
    description: 'Returns the date and the time with milliseconds, as text.',
  },
  errorNumber: {
    section: 'INFO',
    sortIndex: 332,
    docName: 'Get error number',
    description: 'Returns the number of the last error.',
  },
  errorString: {
    section: 'INFO',
    sortIndex: 334,
    docName: 'Get error text',
    description: 'Returns the text of the last error.',
  },
  instrumentUserSettings: {
    ...sharedTexts.instrumentUserSettings,
    description: 'The pressure offset, and how the instrument is mounted.',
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
      'What triggers the DVL, what it measures between its bottom-track pings, and the properties of the water.',
    note: limitsNote('GETDVLLIM'),
    parameters: {
      CP: 'Every Nth ping is a current profile ping (0 for none)',
      ALTI: 'Every Nth ping is an altimeter ping (0 for none)',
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
    description:
      'Additional formats in which the instrument sends its data during a measurement. 0 turns a format off.',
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

/**
 * Index 5 with nothing removed makes the wake-up entry the sixth element, and the former sixth
 * becomes the seventh. The position is counted, not derived from sortIndex, so check the 5 again
 * when entries ahead of it are added or removed. toSpliced returns a new array and leaves the
 * documented list as it was.
 */
export const dvlCommandDocs = documented.toSpliced(5, 0, wakeProcessor);

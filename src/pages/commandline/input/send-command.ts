import {
  commandDelay,
  firmwareBlocker,
  isRecoveringFromRestart,
  useAppStore,
  useCommandLineStore,
} from '../../../app';
import {
  errorText,
  genericError,
  genericLog,
  isTimeout,
  LogMap,
  maskSecrets,
  reportFailure,
} from '../../../core';
import {
  createInstrumentCommands,
  useConnectionStore,
  useInstrumentStore,
  type Instrument,
} from '../../../device';
import { noteForCommand } from './intercept-command';

const REPLY_LIMIT_MS = 5000;
/** After this time, the log explains why a command has not been sent yet. */
const DELAY_NOTE_MS = 1000;
/** If Enter is pressed twice, the second press follows within this time. */
const DOUBLE_PRESS_MS = 1000;
const code = LogMap.COMMAND_ERROR;

/** Number of typed commands that have not been answered, or only within the time of a double press. */
let recentCommands = 0;

/** Sends the text in the command line's input. Clears the input first, so that a second Enter doesn't send the text again. */
export async function sendCommand(): Promise<void> {
  const commandLine = useCommandLineStore();
  const text = commandLine.command;
  const danger = firmwareBlocker(text); // applies in developer mode too
  if (danger) {
    commandLine.command = '';
    return showNote(text, danger);
  }
  return useConnectionStore().isCommandLineOnly ? sendToTerminal(text) : sendToInstrument(text);
}

/** Adds a line that is not sent to the log, with a note. */
function showNote(line: string, note: string): void {
  const { addLines } = useCommandLineStore();
  addLines(maskSecrets(line), 'OUTPUT'); // only the lines of a connection are masked automatically
  addLines(`${note}\r\n`, 'META');
}

/** Sends the text unchanged, since the device at the other end is unknown. The log shows everything that it answers. */
async function sendToTerminal(text: string): Promise<void> {
  const commandLine = useCommandLineStore();
  commandLine.command = '';
  try {
    await useConnectionStore().device.executeStringCommand(text.endsWith('\r\n') ? text : `${text}\r\n`);
  } catch (error) {
    commandLine.command ||= text; // unless the user has typed something else in the meantime
    return reportFailure(error, { code, message: 'Command failed' });
  }
  commandLine.addToPreviousCommands(text);
}

async function sendToInstrument(text: string): Promise<void> {
  const commandLine = useCommandLineStore();
  const { instrument } = useInstrumentStore();
  if (isRecoveringFromRestart())
    return commandLine.addLines('The instrument is restarting. Wait until it responds again.\r\n', 'META');
  if (!instrument) {
    return reportFailure(new Error('No instrument'), { code, advice: 'Connect to an instrument first.' });
  }
  // The instrument refuses an empty line, and its ERROR in the log would seem to belong to the command.
  if (text === '' && recentCommands > 0) return;
  commandLine.command = '';
  recentCommands++;
  try {
    const { device } = instrument;
    const line = `${commandLine.useNMEA ? device.formatNMEAString(text) : text}\r\n`;
    const canIntercept = !useAppStore().showDeveloper;
    if (canIntercept && (await intercept(text, line, device.connectionType === 'FILE'))) return;
    commandLine.addToPreviousCommands(text);
    await sendLine(instrument, text, line);
  } finally {
    setTimeout(() => recentCommands--, DOUBLE_PRESS_MS);
  }
}

/** Sends the line when the instrument is free, and reports a missing answer. */
async function sendLine(instrument: Instrument, text: string, line: string): Promise<void> {
  const { addLines } = useCommandLineStore();
  const delayNote = setTimeout(() => {
    addLines(`"${maskSecrets(text)}" is waiting. ${commandDelay()}.\r\n`, 'META');
  }, DELAY_NOTE_MS);
  const onSend = () => clearTimeout(delayNote);
  const send = () => instrument.sendWrittenLine(line, { timeout: REPLY_LIMIT_MS, onSend });
  try {
    await useInstrumentStore().runInQueue(send, { keepsLastCommand: /\bGETERROR\b/i.test(text) });
  } catch (error) {
    // The lost connection itself has been reported, but not what happened to this line.
    const reason = isTimeout(error)
      ? 'Reader timed out after waiting 5s for OK.'
      : `Command failed. ${errorText(error)}`;
    addLines(`${reason}\r\n`, 'META');
    if (isTimeout(error))
      await instrument.explainAndReport(error, () => ({ message: 'Command failed' }), { code });
    else await genericError(error, { code });
  } finally {
    clearTimeout(delayNote);
  }
}

/** Returns true if the command was handled here and must not be sent. */
async function intercept(text: string, line: string, isFile: boolean): Promise<boolean> {
  const isReboot = text.toLowerCase() === 'reboot';
  const note = noteForCommand(text, isFile) ?? (isReboot ? await reboot() : undefined);
  if (note) showNote(line, note);
  return isReboot || note !== undefined;
}

async function reboot(): Promise<string | undefined> {
  if (useInstrumentStore().isStreaming) return 'Stop the measurement first.';
  try {
    return (await createInstrumentCommands().reboot())
      ? 'Instrument has reset.'
      : 'There was an unexpected response waiting for reboot.';
  } catch (error) {
    await genericLog(String(error), { level: 'DEBUG', code });
    return undefined;
  }
}

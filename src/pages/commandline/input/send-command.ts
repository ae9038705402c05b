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
import { createInstrumentCommands, useConnectionStore, useInstrumentStore } from '../../../device';
import { noteForCommand } from './intercept-command';

const REPLY_LIMIT_MS = 5000;
/** After this time, the log explains why a command has not been sent yet. */
const DELAY_NOTE_MS = 1000;
const code = LogMap.COMMAND_ERROR;

/** Sends the text in the command line's input, and clears the input. */
export async function sendCommand(): Promise<void> {
  const text = useCommandLineStore().command;
  const danger = firmwareBlocker(text); // applies in developer mode too
  if (danger) {
    showNote(text, danger);
    return emptyInput(text);
  }
  return useConnectionStore().isCommandLineOnly ? sendToTerminal(text) : sendToInstrument(text);
}

/** Clears the input, unless the user has typed something else in the meantime. */
function emptyInput(sent: string): void {
  const commandLine = useCommandLineStore();
  if (commandLine.command === sent) commandLine.command = '';
}

/** Adds a line that is not sent to the log, with a note. */
function showNote(line: string, note: string): void {
  const { addLines } = useCommandLineStore();
  addLines(maskSecrets(line), 'OUTPUT'); // only the lines of a connection are masked automatically
  addLines(`${note}\r\n`, 'META');
}

/** Sends the text unchanged, since the device at the other end is unknown. The log shows everything that it answers. */
async function sendToTerminal(text: string): Promise<void> {
  try {
    await useConnectionStore().device.executeStringCommand(text.endsWith('\r\n') ? text : `${text}\r\n`);
  } catch (error) {
    return reportFailure(error, { code, message: 'Command failed' });
  }
  useCommandLineStore().addToPreviousCommands(text);
  emptyInput(text);
}

async function sendToInstrument(text: string): Promise<void> {
  const commandLine = useCommandLineStore();
  const { instrument, runInQueue } = useInstrumentStore();
  if (isRecoveringFromRestart())
    return commandLine.addLines('The instrument is restarting. Wait until it responds again.\r\n', 'META');
  if (!instrument) {
    return reportFailure(new Error('No instrument'), { code, advice: 'Connect to an instrument first.' });
  }
  const { device } = instrument;
  const line = `${commandLine.useNMEA ? device.formatNMEAString(text) : text}\r\n`;
  if (!useAppStore().showDeveloper && (await intercept(text, line, device.connectionType === 'FILE'))) {
    return emptyInput(text);
  }

  const delayNote = setTimeout(() => {
    commandLine.addLines(`"${maskSecrets(text)}" is waiting. ${commandDelay()}.\r\n`, 'META');
  }, DELAY_NOTE_MS);
  const onSend = () => clearTimeout(delayNote);
  try {
    await runInQueue(() => instrument.sendWrittenLine(line, { timeout: REPLY_LIMIT_MS, onSend }), {
      keepsLastCommand: /\bGETERROR\b/i.test(text),
    });
  } catch (error) {
    // The lost connection itself has been reported, but not what happened to this line.
    const reason = isTimeout(error)
      ? 'Reader timed out after waiting 5s for OK.'
      : `Command failed. ${errorText(error)}`;
    commandLine.addLines(`${reason}\r\n`, 'META');
    if (isTimeout(error))
      await instrument.explainAndReport(error, () => ({ message: 'Command failed' }), { code });
    else await genericError(error, { code });
  } finally {
    clearTimeout(delayNote);
    commandLine.addToPreviousCommands(text);
    emptyInput(text);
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

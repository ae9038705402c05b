/*
 * Keeps the log of everything sent and received on the command connection, and the list of
 * commands that can be recalled. A synchronous watcher follows the connection and gives each new
 * link its own LinkTranscript, which passes the texts of both directions to addLines. From there
 * they go through a queue into the history, whose lines are reported back to the transcript. The
 * transcript and the recall list share one LoginLines object, so that credentials typed at a login
 * stay out of both.
 */
import { defineStore } from 'pinia';
import { markRaw, ref, watch } from 'vue';
import { useConnectionStore, type Device } from '../../device';
import { createCommandHistory, type CommandLineEntry, type CommandLineEntryType } from './history';
import { LinkTranscript } from './link-transcript';
import { LoginLines } from './login-lines';
import { maskSecrets, sleep } from '../../core';
import { persistOptions, storageKeys } from '../persistence';

const TEXTS_PER_TURN = 50;
const PREVIOUS_COMMANDS_BOUND = 1000;

/** The log of the command connection, and the saved state of the command line tool. */
export const useCommandLineStore = defineStore(
  'CommandLineStore',
  () => {
    const connection = useConnectionStore();
    const command = ref('');
    const useNMEA = ref(true);
    const previousCommands = ref<string[]>([]);
    // Index in previousCommands of the recalled command. The length of the list stands for an
    // empty command line.
    let recallPosition = 0;

    const login = new LoginLines();
    let transcript: LinkTranscript | undefined;
    const { history, historyCopy, historySize, ...log } = createCommandHistory((line) =>
      transcript?.onLine(line),
    );

    let waiting: [text: string, type: CommandLineEntryType][] = [];
    let isAdding = false;

    function addLines(text: string, type: CommandLineEntryType): void {
      waiting.push([text, type]);
      // A text that arrives while another one is being added only joins the queue, which keeps the
      // order. Otherwise it is in the log before this call returns.
      if (!isAdding) void addWaiting();
    }

    async function addWaiting(): Promise<void> {
      isAdding = true;
      for (let count = 1; waiting.length > 0; count++) {
        const [text, type] = waiting.shift()!;
        // Without this, an error would leave isAdding true, and no later text would ever be added.
        try {
          log.add(text, type);
        } catch (error) {
          void Promise.reject(error); // the page's handler for unhandled rejections reports the error
        }
        if (count % TEXTS_PER_TURN === 0) await sleep(0);
      }
      isAdding = false;
    }

    function addNote(text: string): void {
      addLines(`${text}\r\n`, 'META');
    }

    function followConnection(): void {
      log.closeLine();
      if (!connection.isConnected) return addNote('Not connected');
      if (connection.activeConnection?.type === 'FILE') return addNote('File loaded');
      // The watcher runs again when isReconnecting changes, and the new link is followed then.
      if (connection.isReconnecting) return;
      if (connection.isCommandLineOnly) useNMEA.value = false;
      addNote('Connecting...');
      followLink(connection.device);
    }

    function followLink(device: Device | null): void {
      // The login state belongs to one link, so it must not carry over to the next.
      login.reset();
      const isSerial = connection.activeConnection?.type === 'UART';
      transcript = new LinkTranscript({ addLines, closeLine: log.closeLine }, login, isSerial);
      try {
        if (device) transcript.follow(device.getLoggedReadStream(), device.getEchoWriter());
      } catch {
        addNote('Not connected'); // there is no connection after a canceled reconnect
      }
    }

    watch(
      [() => connection.isConnected, () => connection.isReconnecting],
      followConnection,
      { flush: 'sync' }, // synchronous, so that the log contains the first byte of the handshake
    );

    function setPreviousCommandsMaxIndex(): void {
      recallPosition = previousCommands.value.length;
    }

    /** Commands with secrets are not added: recalling such a command would set the secret to asterisks. */
    function addToPreviousCommands(text: string): void {
      if (text === '' || maskSecrets(text) !== text || login.isLogin(text)) return;
      previousCommands.value.push(text);
      // A negative count removes nothing, so the list stays as it is up to 1000 commands; with
      // 1001, the oldest one goes.
      previousCommands.value.splice(0, previousCommands.value.length - PREVIOUS_COMMANDS_BOUND);
      setPreviousCommandsMaxIndex();
    }

    function recall(position: number): void {
      // With two commands the position stays between 0 and 2, and 2 gives the empty text.
      recallPosition = Math.min(Math.max(position, 0), previousCommands.value.length);
      command.value = previousCommands.value[recallPosition] ?? '';
    }

    function clearHistory(): void {
      // Texts that still wait are dropped too, or they would appear after the clearing.
      waiting = [];
      log.clear();
    }

    async function copyHistoryToClipboard(count = 0): Promise<void> {
      // A count of 0 copies everything, because slice(-0) starts at the first entry.
      const lines = history.value
        .slice(-count)
        .map(({ type, value }) => (type === 'INPUT' ? ` ${value}` : value));
      try {
        await navigator.clipboard.writeText(lines.join('\n'));
      } catch (error) {
        console.error('Error copying to clipboard:', error);
      }
    }

    return {
      history,
      historyCopy,
      historySize,
      command,
      useNMEA,
      previousCommands,
      addLines,
      addToPreviousCommands,
      getPreviousCommand: () => recall(recallPosition - 1),
      getNextCommand: () => recall(recallPosition + 1),
      setPreviousCommandsMaxIndex,
      getHistoryCopy: () => historyCopy.value,
      clearHistory,
      copyHistoryToClipboard,
      /** Converts the restored texts: the log needs raw lists, and dates for its times. */
      onAfterRestore() {
        historyCopy.value = markRaw(
          historyCopy.value.map(({ type, value, time }): CommandLineEntry => ({
            type,
            value: maskSecrets(value), // an earlier version may have saved an unmasked secret
            time: new Date(time),
          })),
        );
        // Applies the rule of addToPreviousCommands to saved commands as well.
        previousCommands.value = previousCommands.value.filter((text) => maskSecrets(text) === text);
        // If the position stayed at 0, the first step back would recall the oldest command instead
        // of the newest.
        setPreviousCommandsMaxIndex();
      },
    };
  },
  {
    persist: persistOptions({
      key: storageKeys.commandLine,
      pick: ['previousCommands', 'useNMEA', 'historyCopy'],
      changesOften: true,
      afterRestore: (store) => (store as { onAfterRestore(): void }).onAfterRestore(),
    }),
  },
);

import { defineStore } from 'pinia';
import { markRaw, ref, watch } from 'vue';
import { useConnectionStore, type Device } from '../../device';
import { createCommandHistory, type CommandLineEntry, type CommandLineEntryType } from './history';
import { LinkTranscript } from './link-transcript';
import { LoginLines } from './login-lines';
import { maskSecrets, sleep } from '../../core';
import { saved, storageKeys } from '../persistence';

const TEXTS_PER_TURN = 50;
const PREVIOUS_COMMANDS_BOUND = 1000;

/** The log of what is said on the command link, and what the command line tool keeps. */
export const useCommandLineStore = defineStore(
  'CommandLineStore',
  () => {
    const connection = useConnectionStore();
    const command = ref('');
    const useNMEA = ref(true);
    const previousCommands = ref<string[]>([]);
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
      if (!isAdding) void addWaiting();
    }

    async function addWaiting(): Promise<void> {
      isAdding = true;
      for (let count = 1; waiting.length > 0; count++) {
        const [text, type] = waiting.shift()!;
        try {
          log.add(text, type);
        } catch (error) {
          void Promise.reject(error); // for the page's handler of unhandled failures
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
      if (connection.isReconnecting) return;
      if (connection.isCommandLineOnly) useNMEA.value = false;
      addNote('Connecting...');
      followLink(connection.device);
    }

    function followLink(device: Device | null): void {
      login.reset();
      transcript = new LinkTranscript({ addLines, closeLine: log.closeLine }, login);
      try {
        if (device) transcript.follow(device.getLoggedReadStream(), device.getEchoWriter());
      } catch {
        addNote('Not connected'); // a reconnect that was given up leaves no link
      }
    }

    watch(
      [() => connection.isConnected, () => connection.isReconnecting],
      followConnection,
      { flush: 'sync' }, // so that the log begins with the first byte of the handshake
    );

    function setPreviousCommandsMaxIndex(): void {
      recallPosition = previousCommands.value.length;
    }

    /** Secrets stay out: recalling their asterisks would set them. */
    function addToPreviousCommands(text: string): void {
      if (text === '' || maskSecrets(text) !== text || login.isLogin(text)) return;
      previousCommands.value.push(text);
      previousCommands.value.splice(0, previousCommands.value.length - PREVIOUS_COMMANDS_BOUND);
      setPreviousCommandsMaxIndex();
    }

    function recall(position: number): void {
      recallPosition = Math.min(Math.max(position, 0), previousCommands.value.length);
      command.value = previousCommands.value[recallPosition] ?? '';
    }

    function clearHistory(): void {
      waiting = [];
      log.clear();
    }

    async function copyHistoryToClipboard(count = 0): Promise<void> {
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
      /** What was restored are plain texts; the log's lists are raw and their times are dates. */
      onAfterRestore() {
        historyCopy.value = markRaw(
          historyCopy.value.map(({ type, value, time }): CommandLineEntry => ({
            type,
            value: maskSecrets(value), // an earlier version may have let one through
            time: new Date(time),
          })),
        );
        previousCommands.value = previousCommands.value.filter((text) => maskSecrets(text) === text);
        setPreviousCommandsMaxIndex();
      },
    };
  },
  {
    persist: saved({
      key: storageKeys.commandLine,
      pick: ['previousCommands', 'useNMEA', 'historyCopy'],
      changesOften: true,
      afterRestore: (store) => (store as { onAfterRestore(): void }).onAfterRestore(),
    }),
  },
);

import { isDeepStrictEqual } from 'node:util';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { inFastTime } from '../../../../tests/device/application';
import { connectToSimulator, type Connected } from '../../../../tests/device/instrument-connection';
import { stubFilePickers } from '../../../../tests/file-pickers';
import { stubScreen } from '../../../../tests/screen';
import { useRecorderStore } from '../../../app';
import { createConfigScriptTools, type ConfigScript, type ScriptOutcome } from './config-script-tools';
import { foreignSettingsWarning } from './foreign-settings';
import { configExportFileName, formatConfigExport, isScriptText } from './script-format';
import { createScriptSession } from './script-session';

const scriptFile = (text: string, name = 'a.CFG') => new File([text], name);

describe('the script format', () => {
  it('accepts printable ASCII, line ends and NUL', () => {
    const isText = (text: string) => isScriptText(new TextEncoder().encode(text));
    expect(isText('SAVE,ALL\r\n# ~ \0')).toBe(true);
    expect(['\t', '\x7f', 'é'].filter(isText)).toEqual([]);
  });

  it('names the instrument of an export, and leaves out its password', () => {
    const exportTime = new Date('2025-01-31T09:05:00Z');
    const text = formatConfigExport(
      [
        'SETETH,IPMETHOD="DHCP",PASSWORD="a"b,c",IP="10.0.0.1"',
        'SETETH,IP="10.0.0.1",PASSWORD=""',
        'SETETH,IP="10.0.0.1",PASSWOR="damaged"',
        'SETALTI,PL=0',
      ],
      { instrumentName: 'Talvane1000', serialNumber: '000042', softwareVersion: '2.12.1', exportTime },
    );
    expect(text.split('\r\n')).toEqual([
      '# Korvel Talvane configuration export',
      '# Instrument: Talvane1000 SN000042',
      '# Firmware: unknown',
      '# Software: 2.12.1',
      '# Exported: 2025-01-31T09:05:00.000Z',
      '#',
      'SETETH,IPMETHOD="DHCP",IP="10.0.0.1"',
      'SETETH,IP="10.0.0.1"',
      'SETETH,IP="10.0.0.1"',
      'SETALTI,PL=0',
      '',
    ]);
    expect(configExportFileName('Talvane1000', exportTime)).toMatch(/^Talvane1000_202501\d\dT\d{6}\.cfg$/);
  });
});

describe('on an instrument', () => {
  let connected: Connected;
  let tools: ReturnType<typeof createConfigScriptTools>;

  async function connect(firmware = '5.0'): Promise<void> {
    stubScreen();
    connected = await connectToSimulator({ firmware });
    tools = createConfigScriptTools();
    connected.simulator.commands.length = 0;
  }
  afterEach(() => connected.stop());

  const allSettings = () => {
    const { settings } = connected.simulator.talvane;
    return settings.keywords.map((keyword) => settings.get(keyword, []));
  };

  it('an export restores every settings group after a reset, and is saved as it was shown', async () => {
    await connect();
    const { settings } = connected.simulator.talvane;
    settings.preset('BT', { MODE: 'CRAWLER', VR: 0.3, PL: -100 });
    settings.preset('MISSION', { SA: 12.5, LONG: 9999 });
    settings.preset('MAGCAL', { HX: -0.125, M12: 0.001 });
    settings.preset('ETH', { IPMETHOD: 'STATIC', IP: '10.0.0.7', PASSWORD: 'secret' });
    const before = allSettings();

    const script = (await inFastTime(tools.prepareInstrumentConfig()))!;
    expect(script.content).not.toContain('secret');
    settings.setDefault(['CONFIG', 'COMM', 'MISSION', 'MAGCAL']);
    settings.preset('ETH', { PASSWORD: 'secret' });
    expect(allSettings()).not.toEqual(before);

    expect(await inFastTime(tools.runScriptOnInstrument(script.content))).toBe('notSaved');
    expect(allSettings()).toEqual(before);
    expect(connected.instrument.hasUnreadChanges).toBe(true);
    await inFastTime(connected.store.start());
    await expect(tools.prepareInstrumentConfig()).rejects.toThrow('Stop the measurement first.');

    const { disk } = stubFilePickers();
    expect(await tools.saveScriptToFile(script)).toBe(true);
    expect(await disk.get(script.suggestedFileName!)!.text()).toBe(script.content);
    expect(connected.notices).toEqual([]);
  });

  it.each([
    ['SETALTI,PL=-3\nSAVE,ALL', 'finished'],
    ['SAVE,ALL\nsetalti,pl=-3', 'notSaved'],
    ['SETMAGCAL,HX=0.5\nSETALTI,PL=-3\nSAVE,CONFIG', 'notSaved'],
    ['SETALTI,PL=-3\nSETMISSION,SA=7\nSAVE,MISSION\nSAVE,CONFIG', 'finished'],
    ['GETALTI\nSETCLOCKSTR,TIME="2027-01-03 12:00:00"', 'finished'],
  ])('%j: %s, as a restart shows', async (script, outcome) => {
    await connect();
    expect(await inFastTime(tools.runScriptOnInstrument(script))).toBe(outcome);
    const { talvane } = connected.simulator;
    const before = allSettings();
    talvane.settings = talvane.settings.afterRestart(talvane.firmware.running);
    expect(isDeepStrictEqual(allSettings(), before)).toBe(outcome === 'finished');
  });

  it('a script stops at the first refused line and reports the line and the reason', async () => {
    await connect();
    const script = 'SETALTI,PL=-3 # quiet\n/* SAVE,ALL\n */\nSETALTI,PL=-30\nSAVE,ALL';
    expect(await inFastTime(tools.runScriptOnInstrument(script))).toBe('brokenOff');
    expect(connected.simulator.commands).toEqual(['SETALTI,PL=-3', 'SETALTI,PL=-30', 'GETERROR', 'ID']);
    expect(connected.notices).toEqual([expect.stringMatching(/^Command SETALTI,PL=-30 failed with '.+'$/)]);
    expect(connected.instrument.hasUnreadChanges).toBe(true);
  });

  it.each(['REBOOT', 'reset', 'FORMAT', 'StartSpectrum'])(
    'a %s in a script breaks off no download',
    async (line) => {
      await connect();
      useRecorderStore().downloading = 'sensor';
      expect(await tools.runScriptOnInstrument(`SETALTI,PL=-3\n${line}`)).toBe('notRun');
      expect(connected.simulator.commands).toEqual([]);
      expect(connected.advice).toEqual([expect.stringContaining('would interrupt it')]);
    },
  );

  it('a measuring instrument runs no script, and older firmware lists no settings', async () => {
    await connect('4.2');
    expect([tools.canRunScript.value, tools.canDownloadConfig.value]).toEqual([true, false]);
    expect(await inFastTime(tools.runScriptOnInstrument('# SAVE,ALL'))).toBe('notRun');
    await inFastTime(connected.instrument.startStreaming());
    expect(await inFastTime(tools.runScriptOnInstrument('SAVE,ALL'))).toBe('notRun');
    expect(connected.notices.at(-1)).toBe('Could not run script');
    expect(connected.simulator.commands).not.toContain('SAVE,ALL');
  });
});

describe('the dialog', () => {
  const tools = {
    readScriptFile: vi.fn(),
    prepareInstrumentConfig: vi.fn(),
    runScriptOnInstrument: vi.fn(),
    findForeignSettings: (script: string) => foreignSettingsWarning(script, 300000),
  };
  let session: ReturnType<typeof createScriptSession>;
  beforeEach(() => {
    session = createScriptSession(tools as never);
  });
  const shown = () => [session.script.value?.content, session.errorText.value, session.isBusy.value];

  it('shows the file that was chosen last, whichever is read first', async () => {
    const reads: ((script: ConfigScript) => void)[] = [];
    tools.readScriptFile.mockImplementation(() => new Promise((resolve) => reads.push(resolve)));
    const first = session.chooseFile(scriptFile('one'));
    const second = session.chooseFile(scriptFile('two'));
    reads[1]({ content: 'two' });
    await second;
    reads[0]({ content: 'one' });
    await first;
    expect(shown()).toEqual(['two', '', false]);

    const abandoned = session.chooseFile(scriptFile('three'));
    session.goBack();
    reads[2]({ content: 'three' });
    await abandoned;
    expect(shown()).toEqual([undefined, '', false]);
  });

  it('reports how a run ended', async () => {
    tools.readScriptFile.mockResolvedValue({ content: 'SAVE,ALL' });
    await session.chooseFile(scriptFile('SAVE,ALL'));
    const textsAfter = async (outcome: ScriptOutcome) => {
      tools.runScriptOnInstrument.mockResolvedValueOnce(outcome);
      await session.run();
      return [session.successText.value, session.errorText.value];
    };
    expect(await textsAfter('finished')).toEqual(['Script execution finished.', '']);
    expect(await textsAfter('brokenOff')).toEqual([
      '',
      expect.stringMatching(/^The script stopped .+ remain changed\.$/),
    ]);
    expect(await textsAfter('notRun')).toEqual(['', 'The script could not be run on the instrument.']);
  });

  it.each([
    ['SN300000', 'SETMAGCAL,HX=0.5', undefined, /send the command SAVE,ALL\.$/],
    ['SN300001', 'SETALTI,PL=-3 # SETMAGCAL', undefined, /send the command SAVE,ALL\.$/],
    ['SN000000', 'SETMAGCAL,HX=0.5', undefined, /send the command SAVE,ALL\.$/],
    [
      'SN300001',
      'SETMAGCAL,HX=0.5\r\nSETETH,IP="10.0.0.7"',
      /SN 300001.+delete .+: SETMAGCAL \(.+\) and SETETH/,
      /^The settings are in use, but not saved\. Restart the instrument to discard them\.$/,
    ],
  ])(
    'for a script from %s with %j, advises saving only what belongs to SN300000',
    async (origin, lines, foreign, notSaved) => {
      const content = `# Instrument: Talvane1000 ${origin}\r\n${lines}\r\n`;
      tools.readScriptFile.mockResolvedValue({ content });
      await session.chooseFile(scriptFile(''));
      session.mode.value = 'run';
      expect(session.notSavedText.value).toBe('');
      tools.runScriptOnInstrument.mockResolvedValueOnce('notSaved');
      await session.run();
      expect(session.successText.value).toBe('Script execution finished.');
      expect(session.notSavedText.value).toMatch(notSaved);
      if (foreign) expect(session.foreignText.value).toMatch(foreign);
      else expect(session.foreignText.value).toBeUndefined();
    },
  );

  it('shows why there is no script', async () => {
    tools.prepareInstrumentConfig.mockResolvedValue(undefined);
    await session.chooseMode('download');
    expect(shown()).toEqual([undefined, 'No configuration was returned by the instrument.', false]);
    tools.readScriptFile.mockResolvedValue({ content: '' });
    await session.chooseFile(scriptFile(''));
    expect(session.errorText.value).toBe('The selected script file is empty.');
  });
});

it.each([
  ['SAVE', 'a.txt', 'Select a Korvel configuration script ending with .cfg.'],
  ['SAVE\t', 'a.cfg', /may contain only printable ASCII/],
  ['SAVE\n'.repeat(200_001), 'a.cfg', /too large/],
])('refuses %.9j in %s', async (text, name, message) => {
  const { readScriptFile } = createConfigScriptTools();
  await expect(readScriptFile(scriptFile(text, name))).rejects.toThrow(message);
});

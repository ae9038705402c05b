import { once } from 'node:events';
import { rm, symlink } from 'node:fs/promises';
import { connect } from 'node:net';
import { startInstrument } from '../instrument';
import { expect, startHost, test } from './application';

test('a page without a host runs, but has no bridge', async ({ page }) => {
  await page.goto('/');
  await expect(page).toHaveTitle('KorvelTalvane');
  await expect(page.locator('#app')).not.toBeEmpty();
  expect(await page.evaluate(() => [typeof hostFacts, typeof socketBridge])).toEqual([
    'undefined',
    'undefined',
  ]);
});

test('a page with a host communicates with an instrument over the network', async ({ hostedPage }) => {
  const instrument = await startInstrument({ login: null });
  const answer = await hostedPage.evaluate(async (port) => {
    const socket = socketBridge!.tcpSocket.getSocket();
    return new Promise<string>((resolve) => {
      let received = '';
      socket.on('data', (chunk) => {
        received += new TextDecoder().decode(chunk);
        if (received.endsWith('OK\r\n')) resolve(received);
      });
      socket.connect(port, '127.0.0.1', () => socket.write(new TextEncoder().encode('ID\r\n')));
    });
  }, instrument.port);
  expect(answer).toContain('Talvane1000');
  await instrument.stop();
});

test('a page with a host communicates with an instrument over the chosen serial port', async ({
  hostedPage,
  serialPortPath,
}) => {
  const instrument = await startInstrument({ serial: true });
  await symlink(instrument.serialPath!, serialPortPath);
  const answer = await hostedPage.evaluate(async (path) => {
    eventBridge!.on('uart-list', (_event, ports) => {
      const port = ports.find(({ portId }) => portId === path);
      eventBridge!.send('uart-selected', port?.portId ?? '');
    });
    const port = await navigator.serial!.requestPort();
    await port.open({ baudRate: 115200 });
    void port.writable!.getWriter().write(new TextEncoder().encode('ID\r\n'));
    let received = '';
    for await (const chunk of port.readable!) {
      received += new TextDecoder().decode(chunk);
      if (received.endsWith('OK\r\n')) break;
    }
    return received;
  }, serialPortPath);
  expect(answer).toContain('Talvane1000');
  await rm(serialPortPath);
  await instrument.stop();
});

test('a fault in the host does not end its connections', async () => {
  const fault = 'process.on("SIGUSR2", () => { console.log("now"); throw new Error("A fault on purpose"); })';
  const { host, address } = await startHost({}, ['--import', `data:text/javascript,${fault}`]);
  const connection = connect(Number(new URL(address).port), '127.0.0.1');
  await once(connection, 'connect');
  host.kill('SIGUSR2');
  await once(host.stdout, 'data');
  connection.write('GET / HTTP/1.1\r\nHost: site.example\r\n\r\n');
  const [answer] = await Promise.race([once(connection, 'data'), once(host, 'exit')]);
  expect(String(answer)).toContain('HTTP/1.1 403');
  connection.destroy();
  host.kill();
});

test('the printed address works in one browser, and any other browser shows what to do', async ({
  browser,
}) => {
  const { host, address } = await startHost();
  const [first, second] = [await browser.newPage(), await browser.newPage()];
  await first.goto(address);
  await first.waitForFunction(() => localStorage.talvaneBridgeKey !== undefined);
  expect(first.url()).not.toContain('key');
  await first.reload();
  await first.locator('.q-layout').waitFor();

  await second.goto(address, { waitUntil: 'commit' }); // the page stops loading, and may never be complete
  await expect(second.getByRole('heading')).toHaveText('Access denied');
  await first.close();
  await second.close();
  host.kill();
});

// @vitest-environment happy-dom
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { appPackageInfo } from '../package-info';
import * as telemetry from './telemetry';
import { getTelemetryUserId } from './user-id';

interface Item {
  data: { baseType: string; baseData: { name?: string; properties: Record<string, string> } };
  tags: Record<string, string>;
}

/** Receives telemetry items, like the telemetry service. */
class Receiver {
  readonly #items: Item[] = [];
  /**
   * Wakes the waiting `events` call when items arrive.
   */
  #onItems = () => {};
  readonly #server: Server = createServer((...exchange) => void this.#receive(...exchange));

  async #receive(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const chunks: Buffer[] = [];
    for await (const chunk of request) chunks.push(chunk);
    // A body holds one item or a list, and `flat` makes a list of either. A request without a body
    // holds no items, and parsing its empty text would fail.
    const items = chunks.length > 0 ? [JSON.parse(Buffer.concat(chunks).toString())].flat() : [];
    response.writeHead(200, {
      'Access-Control-Allow-Origin': '*',
      'Access-Control-Allow-Headers': '*',
      'Content-Type': 'application/json',
    });
    // Reports all items as accepted, so that the client has no reason to send them again.
    response.end(JSON.stringify({ itemsReceived: items.length, itemsAccepted: items.length, errors: [] }));
    this.#items.push(...items);
    this.#onItems();
  }

  async listen(): Promise<string> {
    // Port 0 lets the system choose a free port, which is known only once the server listens.
    await new Promise<void>((resolve) => this.#server.listen(0, '127.0.0.1', resolve));
    return `http://127.0.0.1:${(this.#server.address() as AddressInfo).port}/`;
  }

  async events(count: number): Promise<Item[]> {
    const events = () => this.#items.filter(({ data }) => data.baseType === 'EventData');
    // Counts again after each delivery, because it can bring too few events or only items of other
    // types. There is a single `#onItems`, so only one call may wait at a time.
    while (events().length < count) await new Promise<void>((resolve) => (this.#onItems = resolve));
    return events();
  }

  close(): void {
    this.#server.close();
  }
}

describe('telemetry', () => {
  let receiver: Receiver;
  beforeEach(() => (receiver = new Receiver()));
  afterEach(() => {
    receiver.close();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('sends events with the version, the user and the current instrument', async () => {
    const key = 'InstrumentationKey=0e7f4a91-6c3d-4b08-9f1e-7a0c8d6b3e27';
    await telemetry.startTelemetry(`${key};IngestionEndpoint=${await receiver.listen()}`);
    telemetry.trackEvent('before', { instrumentId: 'theirs' });
    telemetry.setTelemetryInstrumentId('000042');
    // The id that was set wins over the event's own `instrumentId`, because the initializer writes
    // it last. The number 100 arrives as the text `100`, and the object as JSON.
    telemetry.trackEvent('connected', { code: 100, stats: { ImuData: 3 }, instrumentId: 'theirs' });
    telemetry.setTelemetryInstrumentId();
    telemetry.trackEvent('after', {});
    // The client sends what it has collected when the page is hidden, so the test needn't wait for
    // its timer.
    window.dispatchEvent(new Event('pagehide'));

    const events = await receiver.events(3);
    expect(events.map(({ data }) => [data.baseData.name, data.baseData.properties])).toEqual([
      ['before', { instrumentId: 'theirs' }],
      ['connected', { code: '100', stats: '{"ImuData":3}', instrumentId: '000042' }],
      ['after', {}],
    ]);
    expect(events[0].tags).toMatchObject({
      'ai.application.ver': appPackageInfo.version,
      'ai.user.authUserId': localStorage.getItem('insightUserId'),
    });
  });

  it('does not load the client without an endpoint', async () => {
    // A fresh copy of the telemetry module has to import `./client` anew, so each run of the
    // factory below stands for a load.
    vi.resetModules();
    const onLoad = vi.fn(() => ({ startClient: vi.fn() }));
    vi.doMock('./client', onLoad);
    const { startTelemetry } = await import('./telemetry');
    const key = 'InstrumentationKey=0e7f4a91-6c3d-4b08-9f1e-7a0c8d6b3e27';
    await startTelemetry(`${key};IngestionEndpoint=;LiveEndpoint=`);
    expect(onLoad).not.toHaveBeenCalled();
    await startTelemetry(`${key};IngestionEndpoint=https://telemetry.example.com/`);
    expect(onLoad).toHaveBeenCalledOnce();
    vi.doUnmock('./client');
  });

  it('keeps one id for the installation', () => {
    // An empty saved id counts as missing, so a new one is created and stored.
    localStorage.setItem('insightUserId', '');
    const id = getTelemetryUserId();
    expect(id).toMatch(/^[0-9a-f-]{36}$/);
    expect(getTelemetryUserId()).toBe(id);
    // Reading from the missing storage throws, and the fallback id is then made from the time and
    // a random number.
    vi.stubGlobal('localStorage', undefined);
    expect(getTelemetryUserId()).toMatch(/^anon-\d+-[0-9a-f]+$/);
  });
});

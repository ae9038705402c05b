/*
 * Checks which addresses openAddress passes to a program and which it drops without starting one.
 * Since node:child_process is mocked, nothing is really launched. Before each test, spawn is
 * reset, which clears its recorded calls, and returns an emitter with an unref method, because
 * openAddress registers a listener on the child and then releases it.
 */
import { spawn, type ChildProcess } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { beforeEach, expect, it, vi } from 'vitest';
import { openAddress } from './links';

vi.mock('node:child_process');
beforeEach(() => {
  const child = Object.assign(new EventEmitter(), { unref: () => {} });
  vi.mocked(spawn)
    .mockReset()
    .mockReturnValue(child as unknown as ChildProcess);
});

it.each([
  ['https://support.example.com/a?b=c#d', 'https://support.example.com/a?b=c#d'],
  ['http://192.168.0.10', 'http://192.168.0.10/'],
  ['mailto:support@example.com', 'mailto:support@example.com'],
  ['HTTPS://EXAMPLE.COM/$(reboot) "&calc', 'https://example.com/$(reboot)%20%22&calc'],
])('opens %s', (address, opened) => {
  openAddress(address);
  expect(spawn).toHaveBeenCalledOnce();
  const [, options, settings] = vi.mocked(spawn).mock.calls[0];
  // The address comes after the opener's own options, in the form that URL.href gives it, so a
  // space becomes %20 and a double quote %22.
  expect(options.at(-1)).toBe(opened);
  expect(settings.shell).toBeFalsy();
});

it.each([
  'file:///usr/bin/reboot',
  'javascript:alert(1)',
  'data:text/html,text',
  'smb://server/share/program.exe',
  'ms-settings:about',
  'C:\\Windows\\System32\\calc.exe',
  '/usr/bin/reboot',
  '--help',
  '',
])('starts no program for "%s"', (address) => {
  openAddress(address);
  expect(spawn).not.toHaveBeenCalled();
});

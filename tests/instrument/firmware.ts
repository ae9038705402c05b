import { zipSync } from 'fflate';
import { CommandError } from './commands/command-error';
import { joinBytes, textBytes } from './bytes';
import { parseFirmwareVersion, type FirmwareVersion } from './firmware-version';

/** A main firmware image begins with these four bytes. */
const MAGIC = Uint8Array.of(0x3d, 0xb8, 0xf3, 0x96);
const MAIN_MARK = 'TALVANE-FIRMWARE ';
const DVL_MARK = ';DVL-FIRMWARE ';

/**
 * Builds an image that the simulated instrument accepts and then reports as this version, for a file such as
 * "Talvane-v5.1.0-7.bin".
 */
export function buildFirmwareImage(version: string, size = 64 * 1024): Uint8Array {
  return filled(joinBytes([MAGIC, textBytes(`${MAIN_MARK}${version}\n`)]), size);
}

/** Builds an image for the Doppler unit, with a version such as "12_3", for a file such as "DVL_V12_3.ldr". */
export function buildDvlImage(version: string, size = 32 * 1024): Uint8Array {
  return filled(textBytes(`${DVL_MARK}${version}\n`), size);
}

/** Both images in a folder of a zip archive, as the manufacturer distributes them. */
export function buildFirmwareBundle(version: string, dvlVersion: string, size?: number): Uint8Array {
  return zipSync({
    [`Talvane-${version}/Talvane-v${version}.bin`]: buildFirmwareImage(version, size),
    [`Talvane-${version}/DVL_V${dvlVersion}.ldr`]: buildDvlImage(dvlVersion, size),
    [`Talvane-${version}/readme.txt`]: textBytes('Firmware of a simulated instrument'),
  });
}

/** The running firmware, the previous one, and the content of the upload buffer. */
export class Firmware {
  running: FirmwareVersion;
  dvl = { version: 12, minor: 3, boot: 4, fpga: 7 };
  /** Data of the last UPLOAD. RAMDUMP sends it back. */
  uploaded: Uint8Array = new Uint8Array();
  private previous: Pick<Firmware, 'running' | 'dvl'> | null = null;
  /** The running update of the DVL firmware, which a restart ends. */
  private dvlUpdate: symbol | null = null;

  constructor(version: string) {
    this.running = parseFirmwareVersion(version);
  }

  /** Runs the uploaded image on trial, unless it fails. An image without a version changes nothing. */
  update(fails = false): void {
    if (!MAGIC.every((byte, index) => this.uploaded[index] === byte)) {
      throw new CommandError(120, 'No firmware image uploaded');
    }
    if (fails) return;
    this.keepPrevious();
    const version = markedVersion(this.uploaded, MAIN_MARK);
    if (version) this.running = parseFirmwareVersion(version);
  }

  confirm(): void {
    this.previous = null;
  }

  /** A restart before the confirmation brings the previous firmware back. */
  fallBack(): void {
    Object.assign(this, this.previous);
    this.previous = null;
    this.dvlUpdate = null;
  }

  private keepPrevious(): void {
    this.previous ??= { running: this.running, dvl: this.dvl };
  }

  /** Returns a function that tells whether the update is still running. */
  beginDvlUpdate(): () => boolean {
    const update = (this.dvlUpdate = Symbol('DVL update'));
    return () => this.dvlUpdate === update;
  }

  updateDvl(): void {
    this.keepPrevious();
    const [version, minor] = markedVersion(this.uploaded, DVL_MARK)?.split('_').map(Number) ?? [];
    if (version !== undefined) this.dvl = { ...this.dvl, version, minor: minor ?? 0 };
  }
}

function markedVersion(image: Uint8Array, mark: string): string | undefined {
  const start = new TextDecoder('latin1').decode(image.subarray(0, 100));
  const at = start.indexOf(mark);
  return at < 0 ? undefined : start.slice(at + mark.length).split('\n')[0];
}

function filled(start: Uint8Array, size: number): Uint8Array {
  const image = new Uint8Array(Math.max(size, start.length));
  for (let at = 0; at < image.length; at++) image[at] = (at * 31 + (at >> 8) * 7) & 0xff;
  image.set(start);
  return image;
}

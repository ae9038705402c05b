import type { Instrument } from '../instrument/instrument';
import { createInstrumentCommands } from '../instrument/instrument-commands';
import { useConnectionStore } from '../connection/connection-store';
import type { FirmwareVersion } from '../types';
import { createDvlFirmwareUpload } from './dvl-firmware';
import { dvlVersionOf, mainVersionOf } from './exchanges';
import { readBundle, readDvlImage, readFile, readMainImage, type FirmwareImage } from './image';
import { createMainFirmwareUpload } from './main-firmware';

export type FirmwareFileType = 'bin' | 'ldr' | 'zip';

/** The firmware upgrade of one instrument: loads the images, and uploads, verifies and confirms them. */
export function createFirmwareUpgrade(instrument: Instrument) {
  const main = createMainFirmwareUpload(instrument);
  const dvl = createDvlFirmwareUpload(instrument);
  /** The firmware version before the upgrade. */
  const { fwVersion } = instrument;

  async function loadMain(...file: Parameters<typeof readMainImage>): Promise<void> {
    const image = await readMainImage(...file);
    useConnectionStore().updateHostName(image.version);
    main.talvaneFw = image;
  }

  async function loadDvl(...file: Parameters<typeof readDvlImage>): Promise<void> {
    dvl.dvlFw = await readDvlImage(...file);
  }

  const loaders = {
    bin: async (file: Blob, name: string) => loadMain(await readFile(file), name),
    ldr: async (file: Blob, name: string) => loadDvl(await readFile(file), name),
    async zip(file: Blob) {
      const bundle = readBundle(await readFile(file));
      if (bundle.main) await loadMain(bundle.main.data, bundle.main.name);
      if (bundle.dvl) await loadDvl(bundle.dvl.data, bundle.dvl.name);
    },
  };

  function isNeeded(
    image: FirmwareImage | undefined,
    versionOf: (version: Partial<FirmwareVersion>) => string,
  ): boolean {
    if (!image) return false;
    if (fwVersion.fwString === undefined) throw new Error('Firmware version not found');
    return image.version !== versionOf(fwVersion);
  }

  return {
    get talvaneFw() {
      return main.talvaneFw;
    },
    get dvlFw() {
      return dvl.dvlFw;
    },
    uploadTalvaneFw: main.uploadTalvaneFw,
    verifyTalvaneFw: main.verifyTalvaneFw,
    confirmTalvaneFw: main.confirmTalvaneFw,
    uploadDvlFw: dvl.uploadDvlFw,
    verifyDvlFw: dvl.verifyDvlFw,

    /** @param name contains the version, if the file is a single image */
    async loadFwFile(file: Blob, name: string, type: FirmwareFileType): Promise<true> {
      main.talvaneFw = undefined;
      dvl.dvlFw = undefined;
      if (!Object.hasOwn(loaders, type)) throw new Error('Unknown file type');
      try {
        await loaders[type](file, name);
      } catch (error) {
        throw new Error(`Error parsing ${type} file: ${error}`, { cause: error });
      }
      return true;
    },

    talvaneUpdatedNeeded: () => isNeeded(main.talvaneFw, mainVersionOf),
    dvlUpdatedNeeded: () => isNeeded(dvl.dvlFw, dvlVersionOf),

    /** `hasFiles` is null if the list of files could not be read. */
    async instrumentHasFiles(): Promise<{ hasFiles: boolean | null; count: number }> {
      const files = await createInstrumentCommands().listFiles();
      if (!files) return { hasFiles: null, count: 0 };
      const count = Array.isArray(files) ? files.length : 0;
      return { hasFiles: count > 0, count };
    },
  };
}

export type FirmwareUpgrade = ReturnType<typeof createFirmwareUpgrade>;

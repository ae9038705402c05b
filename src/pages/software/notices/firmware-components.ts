/*
 * Holds the licence notices for the components of the firmware, in the shape that the notices
 * share. The licence texts are imported raw, so they are part of the bundle as strings and need no
 * request to the projects' sites.
 */
import type { LicenseNotice } from './license-notice';
import apache from './licenses/apache-2.0.txt?raw';
import bsd from './licenses/bsd-3-clause.txt?raw';
import mit from './licenses/mit.txt?raw';
import newlib from './licenses/newlib.txt?raw';

export const firmwareComponentNotices: LicenseNotice[] = [
  {
    name: 'Zephyr',
    repository: 'https://github.com/zephyrproject-rtos/zephyr',
    license: 'Apache-2.0',
    licenseText: apache,
  },
  {
    name: 'Newlib',
    repository: 'https://github.com/zephyrproject-rtos/newlib-cygwin',
    license: 'Custom',
    licenseText: newlib,
  },
  {
    name: 'littlefs',
    repository: 'https://github.com/zephyrproject-rtos/littlefs',
    license: 'BSD-3-Clause',
    licenseText: `Copyright (c) 2022, The littlefs authors.\nCopyright (c) 2017, Arm Limited. All rights reserved.\n\n${bsd}`,
  },
  {
    name: 'hal_stm32',
    repository: 'https://github.com/zephyrproject-rtos/hal_stm32',
    license: 'BSD-3-Clause AND Apache-2.0',
    licenseText: `Copyright (c) STMicroelectronics. All rights reserved.\n\n${bsd}\n${apache}`,
  },
  {
    name: 'Mbed TLS',
    repository: 'https://github.com/zephyrproject-rtos/mbedtls',
    license: 'Apache-2.0',
    licenseText: apache,
  },
  {
    name: 'MCUboot',
    repository: 'https://github.com/zephyrproject-rtos/mcuboot',
    license: 'Apache-2.0',
    licenseText: apache,
  },
  {
    name: 'TinyCrypt',
    repository: 'https://github.com/zephyrproject-rtos/tinycrypt',
    license: '',
    licenseText: `Copyright (c) 2017, Intel Corporation. All rights reserved.\n\n${bsd}`,
  },
  {
    name: 'Fiat',
    repository: 'https://github.com/mit-plv/fiat-crypto',
    license: 'MIT',
    licenseText: `Copyright (c) 2015-2020 the fiat-crypto authors (see https://github.com/mit-plv/fiat-crypto/blob/master/AUTHORS).\n\n${mit}`,
  },
];

import { spawn } from 'node:child_process'
import { writeTypes } from './components.js'

// The checks need the generated types.
writeTypes()

/** The results for unchanged files. */
const cache = 'node_modules/.cache'
/** Types, lint rules and format, checked in parallel. */
const checks = [
  `vue-tsc --incremental --tsBuildInfoFile ${cache}/types.json`,
  `tsc -p demo --incremental --tsBuildInfoFile ${cache}/demo-types.json`,
  `eslint . --max-warnings 0 --cache --cache-strategy content --cache-location ${cache}/eslint.json`,
  'prettier --check --log-level warn --cache .',
]

for (const check of checks)
  spawn(check, { shell: true, stdio: 'inherit' }).on('close', code => {
    if (code) process.exitCode = 1
  })

/*
 * Runs the script that creates the Android and iOS projects, and checks the text of the files it
 * writes. Each call of `makeProjects` works in its own subfolder of one temporary folder, so the
 * concurrent tests don't disturb each other, and the folder is deleted at the end. The test of the
 * packager reads `dist-sandbox` instead, so that build has to exist before the tests run.
 */
import { execFile } from 'node:child_process'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { parseEnv, promisify } from 'node:util'
import { afterAll, expect, test, vi } from 'vitest'
import app from '../package.json'

// Creating the phone projects takes long, especially while other tests run browsers.
vi.setConfig({ testTimeout: 180_000 })

const folder = mkdtempSync(join(tmpdir(), 'phone-'))
afterAll(() => rmSync(folder, { recursive: true }))

/**
 * Creates the phone projects from an empty page, with the settings of real servers and these changes. Returns a
 * function that reads their files.
 */
async function makeProjects(name: string, changes: NodeJS.ProcessEnv, ...options: string[]) {
  // The name must be different for each call, because the tests run at the same time.
  const out = join(folder, name)
  const web = join(out, 'web')
  mkdirSync(web, { recursive: true })
  writeFileSync(join(web, 'index.html'), '<html><head></head></html>')
  const servers = [
    'DOMAIN_AUTH_SERVER',
    'FACE_SERVER',
    'PAY_SERVER',
    'LOG_TRACK',
    'ECOLOGY',
    'MAP_SERVER',
    'MAP_TILES',
    'CASHIER',
  ]
  const settings = Object.fromEntries(servers.map(key => [`VITE_${key}_ADDR`, 'https://server.example']))
  const appSettings = { VITE_PMAPPSECRET: 'f'.repeat(32), PHONE_APP_ID: 'com.example.phone' }
  // Later entries win: `changes` replaces the settings above, and those replace variables of the
  // machine that runs the tests.
  const env = { ...process.env, ...settings, ...appSettings, ...changes }
  // If the script exits with an error, the promise rejects with a message that includes its error
  // output. The last test relies on that.
  await promisify(execFile)('node', ['scripts/phone.mjs', '--folder', out, '--web', web, ...options], { env })
  return (file: string) => readFileSync(join(out, file), 'utf8')
}

const MANIFEST = 'android/app/src/main/AndroidManifest.xml'
const PLIST = 'ios/App/App/Info.plist'

test.concurrent("the phone projects contain the app's name, version and permissions", async () => {
  const read = await makeProjects('https', {})
  const manifest = read(MANIFEST)
  const permissions = [
    ...manifest.matchAll(
      /<uses-(?:permission|feature) android:name="android\.(?:permission|hardware)\.(.+?)"/g,
    ),
  ]
  // The list is exact, so a permission that a plugin adds also fails the test. Capitals sort
  // before small letters, which puts the hardware features last.
  expect(permissions.map(([, name]) => name).sort()).toEqual([
    'ACCESS_COARSE_LOCATION',
    'ACCESS_FINE_LOCATION',
    'ACCESS_NETWORK_STATE',
    'BLUETOOTH',
    'BLUETOOTH_ADMIN',
    'BLUETOOTH_CONNECT',
    'BLUETOOTH_SCAN',
    'CALL_PHONE',
    'CAMERA',
    'FLASHLIGHT',
    'INTERNET',
    'READ_EXTERNAL_STORAGE',
    'WRITE_EXTERNAL_STORAGE',
    'camera',
    'camera.autofocus',
    'telephony',
  ])
  // CALL_PHONE alone would imply that a device needs telephony, and stores would hide the app from
  // tablets without it.
  expect(manifest).toContain('android:name="android.hardware.telephony" android:required="false"')
  expect(manifest).toContain('android:allowBackup="false"')
  expect(manifest).toContain('android:usesCleartextTraffic="false"')
  expect(manifest).toContain('android:windowSoftInputMode="adjustPan"')
  expect(read('android/app/src/main/res/values/strings.xml')).toContain(
    '<string name="app_name">Brellin运维</string>',
  )

  const gradle = read('android/app/build.gradle')
  expect(gradle).toContain('applicationId "com.example.phone"')
  expect(gradle).toContain(`versionName "${app.version}"`)
  // The line break ends the number. Without it, a build 12 would also match 123.
  expect(gradle).toContain(`versionCode ${app.build}\n`)

  // The lookahead finds any target that doesn't start with 16, so a single deviating build
  // configuration fails the test.
  expect(read('ios/App/App.xcodeproj/project.pbxproj')).not.toMatch(/IPHONEOS_DEPLOYMENT_TARGET = (?!16)/)
  const plist = read(PLIST)
  expect(plist).toContain('<string>Brellin运维</string>')
  expect(plist).toMatch(/<key>ITSAppUsesNonExemptEncryption<\/key>\s*<false\/>/)
  // `[^<]+` needs at least one character, so an empty explanation isn't counted.
  expect(plist.match(/<key>NS\w+UsageDescription<\/key>\s*<string>[^<]+/g)).toHaveLength(8)
  expect(read('ios/App/App.xcodeproj/project.pbxproj')).toContain(`MARKETING_VERSION = ${app.version};`)

  // On Android, a separate page explains that the web view is too old for the app.
  const assets = 'android/app/src/main/assets'
  const { server } = JSON.parse(read(`${assets}/capacitor.config.json`))
  expect(read(`${assets}/public/${server.errorPath}`)).toContain('Android System WebView')
  expect(JSON.parse(read('ios/App/App/capacitor.config.json'))).not.toHaveProperty('server')
})

test("Android's packager includes all files of the build", () => {
  const files = readdirSync('dist-sandbox', { recursive: true, encoding: 'utf8' })
  // Makes sure that there is a build at all, since an empty folder would pass the check below.
  expect(files).toContain('index.html')
  // The packager ignores some other files, too, but no build tool creates those.
  expect(files.filter(file => basename(file).startsWith('.'))).toEqual([])
})

/** The address of a sandbox in the local network, as a phone calls it. */
const localSandbox = { VITE_PAY_SERVER_ADDR: 'http://192.168.1.5:5173/sandbox/payment' }

test.concurrent('unencrypted HTTP is only allowed if a server has an http: address', async () => {
  // One http: address among the https: ones is enough. The option `--sandbox` is needed because
  // the script refuses this address without it, as the next test shows.
  const read = await makeProjects('http', localSandbox, '--sandbox')
  expect(read(MANIFEST)).toContain('android:usesCleartextTraffic="true"')
  expect(read(PLIST)).toMatch(/<key>NSAllowsArbitraryLoads<\/key>\s*<true\/>/)
})

test.concurrent("the sandbox's key or addresses can't get into an app by mistake", async () => {
  const { VITE_PMAPPSECRET } = parseEnv(readFileSync('.env', 'utf8'))
  // The line break after the name shows that the list ends there, so no other setting is reported.
  await expect(makeProjects('address', localSandbox)).rejects.toThrow(
    "the sandbox's values: VITE_PAY_SERVER_ADDR\n",
  )
  await expect(makeProjects('key', { VITE_PMAPPSECRET })).rejects.toThrow(
    "the sandbox's values: VITE_PMAPPSECRET\n",
  )
})

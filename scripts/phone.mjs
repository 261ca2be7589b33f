// Builds the app and creates the Android and iOS projects: npm run phone
//   --sandbox  allows the settings of the sandbox
//   --folder   creates the projects in another folder
//   --web      uses an existing web build
import { appendFileSync, cpSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { install, run, stop } from './install.mjs'

process.chdir(join(import.meta.dirname, '..'))
const { folder, web, sandbox } = parseArgs({
  options: {
    folder: { type: 'string', default: 'phone' },
    web: { type: 'string' },
    sandbox: { type: 'boolean' },
  },
}).values

const { version, build } = JSON.parse(readFileSync('package.json', 'utf8'))
const env = { ...process.env, PHONE_FOLDER: folder, PHONE_WEB: web ?? 'dist', VERSION: version, BUILD: build }
// Otherwise the Capacitor CLI sends usage statistics.
env.CI = 'true'

if (!web) install()

// The sandbox's key is public, and a phone can't reach its addresses. Neither may get into a real app.
const { sandboxWarning } = await import('./settings.mjs')
const warning = sandboxWarning()
if (warning && !sandbox) stop(`${warning} To use the sandbox on a phone, run: npm run phone -- --sandbox`)

if (!web) run('npx vite build')

const android = join(folder, 'android')
const ios = join(folder, 'ios')
for (const platform of ['android', 'ios']) {
  rmSync(join(folder, platform), { recursive: true, force: true })
  // Run the module, because the command insists on a newer Node version without needing it.
  run(`node -e "require('@capacitor/cli').run()" cap add ${platform}`, { env })
}

// Replace the pictures and colours of the templates with ours.
const res = join(android, 'app/src/main/res')
for (const name of readdirSync(res)) {
  if (/^(drawable|mipmap)/.test(name)) rmSync(join(res, name), { recursive: true })
}
const assets = join(ios, 'App/App/Assets.xcassets')
rmSync(join(assets, 'Splash.imageset'), { recursive: true })
cpSync('phone/files/android', android, { recursive: true })
cpSync('phone/files/ios', ios, { recursive: true })
cpSync('phone/icon.png', join(assets, 'AppIcon.appiconset/AppIcon-512@2x.png'))
cpSync('phone/icon.png', join(assets, 'Splash.imageset/icon.png'))

/** Replaces a part of a template file. */
function edit(file, from, to) {
  const text = readFileSync(file, 'utf8')
  if (!from.test(text)) throw new Error(`${file} has no ${from}`)
  writeFileSync(file, text.replace(from, to))
}

const versions = `versionCode ${build}
        versionName "${version}"
        ndk { abiFilters "armeabi-v7a", "arm64-v8a" }`
edit(join(android, 'app/build.gradle'), /versionCode 1\s+versionName "1.0"/, versions)
// The oldest iOS version whose web view allows the scanner's WebAssembly under our Content Security Policy.
// capacitor.config.ts sets the same for Android.
edit(join(ios, 'App/App.xcodeproj/project.pbxproj'), /(?<=IPHONEOS_DEPLOYMENT_TARGET = )[\d.]+/g, '16.0')

const scene = join(ios, 'App/App/SceneDelegate.swift')
edit(scene, /CAPBridgeViewController\(\)/, 'AppViewController()')
edit(scene, /import Capacitor\n/, 'import Capacitor\nimport WebKit\n')
appendFileSync(scene, readFileSync('phone/AppViewController.swift'))
// SceneDelegate creates the window itself, with `AppViewController`. A storyboard would add a second one, whose default
// controller accepts messages from foreign pages in frames.
edit(join(ios, 'App/App/Info.plist'), /<key>UI(Scene|Main)StoryboardFile<.key>\s*<string>Main<.string>/g, '')
// Newer Swift compilers reject the old name.
edit(join(ios, 'App/App/AppDelegate.swift'), /@UIApplicationMain/, '@main')
// The stores require a privacy manifest. Add it wherever config.xml is listed.
edit(
  join(ios, 'App/App.xcodeproj/project.pbxproj'),
  /^.*\bconfig\.xml.*\n/gm,
  line => line + line.replaceAll('config.xml', 'PrivacyInfo.xcprivacy').replaceAll('2FAD976', '2FAD977'),
)

// capacitor.config.ts has found out whether a server uses http.
const settings = JSON.parse(readFileSync(join(android, 'app/src/main/assets/capacitor.config.json'), 'utf8'))
env.PLAIN_HTTP = settings.android.allowMixedContent
const activity = join(android, 'app/src/main/java', ...settings.appId.split('.'), 'MainActivity.java')
edit(activity, /import[^]+/, readFileSync('phone/MainActivity.java', 'utf8'))
const projects = `--android-project "${android}" --ios-project "${join(ios, 'App')}"`
run(`npx trapeze run phone/phone.yaml -y --quiet ${projects}`, { env })

console.log(`
Android: ${android}, for Android Studio
iOS:     ${join(ios, 'App/App.xcodeproj')}, for Xcode
Both use files from node_modules, so build them on this computer.
Servers: those in .env.local
Signing: "Generate Signed App Bundle or APK" in Android Studio, "Signing & Capabilities" in Xcode
The next run replaces both projects. To keep a change, make it in phone/phone.yaml or phone/files.`)

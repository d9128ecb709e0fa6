import Capacitor
import Foundation

/// Keeps backups in the user's iCloud. Each has a key of its own there, so that two phones never overwrite each other's.
@objc(CloudStorePlugin)
public class CloudStorePlugin: CAPPlugin, CAPBridgedPlugin {
    public let identifier = "CloudStorePlugin"
    public let jsName = "CloudStore"
    public let pluginMethods: [CAPPluginMethod] = [
        CAPPluginMethod(name: "load", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "save", returnType: CAPPluginReturnPromise)
    ]

    private let store = NSUbiquitousKeyValueStore.default

    /// On a new phone nothing is there before the first download, and it drops what is written earlier.
    override public func load() {
        store.synchronize()
    }

    @objc func load(_ call: CAPPluginCall) {
        guard store.synchronize() else {
            call.reject("iCloud can't be read")
            return
        }
        let backups = storedBackups()
        call.resolve(backups.isEmpty ? [:] : ["document": ["backups": backups]])
    }

    @objc func save(_ call: CAPPluginCall) {
        let backups = call.getObject("document")?["backups"] as? JSObject ?? [:]
        if call.getBool("overwrite") ?? false {
            for name in storedBackups().keys where backups[name] == nil {
                store.removeObject(forKey: name)
            }
        }
        for case let (name, payload as JSObject) in backups {
            store.set(payload, forKey: name)
        }
        if store.synchronize() {
            call.resolve()
        } else {
            call.reject("iCloud can't be written")
        }
    }

    private func storedBackups() -> [String: Any] {
        store.dictionaryRepresentation.filter { $0.key.hasPrefix("backup-") }
    }
}

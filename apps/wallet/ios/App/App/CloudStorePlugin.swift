import Capacitor
import Foundation

/// Stores one document in iCloud's key-value store, one key per top-level field, as earlier releases did.
@objc(CloudStorePlugin)
public class CloudStorePlugin: CAPPlugin, CAPBridgedPlugin {
    public let identifier = "CloudStorePlugin"
    public let jsName = "CloudStore"
    public let pluginMethods: [CAPPluginMethod] = [
        CAPPluginMethod(name: "load", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "save", returnType: CAPPluginReturnPromise)
    ]

    private let store = NSUbiquitousKeyValueStore.default

    /// Syncs early: on a new phone the store is empty until its first download, which discards earlier writes.
    /// That also reports what has changed while the app was closed.
    override public func load() {
        NotificationCenter.default.addObserver(
            self,
            selector: #selector(storeChanged),
            name: NSUbiquitousKeyValueStore.didChangeExternallyNotification,
            object: store
        )
        store.synchronize()
    }

    @objc private func storeChanged(_ notification: Notification) {
        let reason = notification.userInfo?[NSUbiquitousKeyValueStoreChangeReasonKey] as? Int
        let isOtherAccount = reason == NSUbiquitousKeyValueStoreAccountChange
        notifyListeners("changed", data: ["isOtherAccount": isOtherAccount], retainUntilConsumed: true)
    }

    @objc func load(_ call: CAPPluginCall) {
        guard store.synchronize() else {
            call.reject("iCloud can't be read")
            return
        }
        let document = store.dictionaryRepresentation
        call.resolve(document.isEmpty ? [:] : ["document": document])
    }

    @objc func save(_ call: CAPPluginCall) {
        let document = call.getObject("document") ?? [:]
        if call.getBool("overwrite") ?? false {
            for member in store.dictionaryRepresentation.keys where document[member] == nil {
                store.removeObject(forKey: member)
            }
        }
        for (member, value) in document {
            store.set(value, forKey: member)
        }
        if store.synchronize() {
            call.resolve()
        } else {
            call.reject("iCloud can't be written")
        }
    }
}

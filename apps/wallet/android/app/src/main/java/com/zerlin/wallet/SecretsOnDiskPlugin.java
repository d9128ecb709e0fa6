package com.zerlin.wallet;

import android.content.Context;
import android.content.SharedPreferences;
import com.getcapacitor.JSObject;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** Works on the file in which the secure storage plugin keeps its encrypted texts. */
@CapacitorPlugin(name = "SecretsOnDisk")
public class SecretsOnDiskPlugin extends Plugin {

    private static final String FILE = "WSSecureStorageSharedPreferences";

    /**
     * The secure storage plugin resolves before its file is written and ignores a full disk, so secrets could be lost
     * when the app exits. This method writes the file synchronously and reports a failure.
     */
    @PluginMethod
    public void save(PluginCall call) {
        // An empty commit still flushes pending writes to disk.
        commit(secrets().edit(), call);
    }

    /** The secure storage plugin leaves a text that the keystore can't decrypt now, and reports no failure. */
    @PluginMethod
    public void remove(PluginCall call) {
        commit(secrets().edit().remove(call.getString("prefixedKey")), call);
    }

    /** The secure storage plugin answers the same for a missing text and for one that the keystore can't decrypt now. */
    @PluginMethod
    public void has(PluginCall call) {
        call.resolve(new JSObject().put("isStored", secrets().contains(call.getString("prefixedKey"))));
    }

    private void commit(SharedPreferences.Editor change, PluginCall call) {
        if (change.commit()) {
            call.resolve();
        } else {
            call.reject("The phone has no room for it");
        }
    }

    private SharedPreferences secrets() {
        return getContext().getSharedPreferences(FILE, Context.MODE_PRIVATE);
    }
}

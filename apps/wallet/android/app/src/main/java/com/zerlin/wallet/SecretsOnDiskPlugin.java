package com.zerlin.wallet;

import android.content.Context;
import android.content.SharedPreferences;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/**
 * The secure storage plugin resolves before its file is written and ignores a full disk, so secrets could be lost
 * when the app exits. This plugin writes the file synchronously and reports a failure.
 */
@CapacitorPlugin(name = "SecretsOnDisk")
public class SecretsOnDiskPlugin extends Plugin {

    private static final String FILE = "WSSecureStorageSharedPreferences";

    @PluginMethod
    public void save(PluginCall call) {
        SharedPreferences secrets = getContext().getSharedPreferences(FILE, Context.MODE_PRIVATE);
        // An empty commit still flushes pending writes to disk.
        if (secrets.edit().commit()) {
            call.resolve();
        } else {
            call.reject("The phone has no room for it");
        }
    }
}

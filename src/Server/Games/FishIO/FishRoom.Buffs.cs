/*
 * Stores timed effects in the fish's own record and marks the fish as changed, so that the next
 * PushFishChanges sends them. An effect lasts until RemoveExpiredBuffs removes it, because HasBuff
 * doesn't look at the time.
 */
using DefProto;

namespace Server;

/// <summary>Gives fish in the arena temporary effects, and ends them.</summary>
public sealed partial class FishRoom
{
    private void AddBuff(ArenaFish target, int type, int seconds, float value = 0)
    {
        // A new effect replaces one of the same type, so durations don't add up. ToList is needed
        // because the loop changes the list.
        foreach (var old in target.Record.Buff.Where(buff => buff.Type == type).ToList()) target.Record.Buff.Remove(old);
        target.Record.Buff.Add(
            new FishIO.Types.Buff { Type = type, StartTime = Clock.Milliseconds, Duration = seconds * 1000L, ParamFloatValue = value });
        if (type == FishBuff.Upgrade) target.UpdateSizeAndWeapon();
        changed.Add(target);
    }

    private void RemoveExpiredBuffs()
    {
        foreach (var one in fish.Values)
        {
            var expired = one.Record.Buff.Where(buff => Clock.Milliseconds >= buff.StartTime + buff.Duration).ToList();
            if (expired.Count == 0) continue;
            foreach (var buff in expired) one.Record.Buff.Remove(buff);
            if (expired.Exists(buff => buff.Type == FishBuff.Upgrade)) one.UpdateSizeAndWeapon();
            changed.Add(one);
        }
    }
}

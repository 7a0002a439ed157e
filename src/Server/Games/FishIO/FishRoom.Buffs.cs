using DefProto;

namespace Server;

/// <summary>What lasts for a time only.</summary>
public sealed partial class FishRoom
{
    private void AddBuff(ArenaFish one, int type, int seconds, float value = 0)
    {
        foreach (var old in one.Record.Buff.Where(buff => buff.Type == type).ToList()) one.Record.Buff.Remove(old);
        one.Record.Buff.Add(
            new FishIO.Types.Buff { Type = type, StartTime = Clock.Milliseconds, Duration = seconds * 1000L, ParamFloatValue = value });
        if (type == FishBuff.Upgrade) one.Grow();
        changed.Add(one);
    }

    private void EndBuffs()
    {
        foreach (var one in fish.Values)
        {
            var over = one.Record.Buff.Where(buff => Clock.Milliseconds >= buff.StartTime + buff.Duration).ToList();
            if (over.Count == 0) continue;
            foreach (var buff in over) one.Record.Buff.Remove(buff);
            if (over.Exists(buff => buff.Type == FishBuff.Upgrade)) one.Grow();
            changed.Add(one);
        }
    }
}

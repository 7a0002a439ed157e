using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>Makes some residents of the woods sing while the stage is open. The others listen.</summary>
public sealed partial class Contests
{
    private const int MostSingers = 3;

    private static readonly string[] Songs =
    [
        "♪ 星星落在小岛上～", "♪ 啦啦啦，一起唱！", "♪ 晚风吹过苹果树…", "谢谢大家！下一首送给你们～", "♪ 摩天轮慢慢转呀转",
        "♪ 月亮坐上小火车～", "♪ 溪水说它不想睡…", "后面的朋友，听得见吗？", "♪ 蘑菇撑开小雨伞", "♪ 你的影子也在跳舞～",
        "♪ 把愿望挂上树梢…", "这首歌是昨天在溪边写的！", "♪ 萤火虫，打着灯笼～", "♪ 明天还要一起玩",
    ];

    private readonly ShuffledPhrases songs;

    /// <summary>Uids of the residents whom the contest host has sent off the stage. No other residents take their places.</summary>
    private readonly HashSet<long> residentsSentOff = [];

    private bool IsSinging(Player player) => IsAtStage && player.Scene?.Get<Performers>().Contains(player) == true;

    internal void OnSingerSentOffStage(long uid)
    {
        if (Server.Get<Residents>().Find(uid) is not null) residentsSentOff.Add(uid);
    }

    private void UpdateSingers()
    {
        var stages = Server.Get<Stages>();
        if (!stages.IsOpen || phase is not (Phase.End or Phase.Ready)) return;
        foreach (var resident in Server.Get<WoodsResidents>().Present)
        {
            if (resident == host || resident.Scene is not { Type: "stage" } scene) continue;
            var singers = scene.Get<Performers>();
            if (singers.Contains(resident)) ContinueSinging(resident, scene);
            // A resident who has stopped singing still stands on the stage, so move them to the audience.
            else if (resident.Position.Y > 0.5f)
                PlaceResident(resident, scene, new Vector3(0, 0, 12), 5);
            else if (!residentsSentOff.Contains(resident.Uid)
                && singers.OfType<Resident>().Count() + residentsSentOff.Count < MostSingers
                && Server.Random.Next(60) == 0)
                SendResidentToStage(resident, scene);
        }
    }

    private void SendResidentToStage(Resident resident, Scene scene)
    {
        var boards = scene.Map.FindPlaceOnTopOf("Stage");
        var places = Enumerable.Range(0, MostSingers).Select(number => boards.X + number * 2.6f - 3.6f).ToList();
        places.RemoveAll(x => scene.Get<Performers>().Exists(singer => Math.Abs(singer.Position.X - x) < 1.3f));
        if (places is not [var free, ..]) return;
        Server.Get<Stages>().EnterStage(resident, scene, new CSStageEnter());
        Server.Get<Residents>()
            .Teleport(resident, scene, boards with { X = free, Z = boards.Z + Server.Random.NextSingle() * 2 - 1 }, yaw: 180);
        Server.Get<Residents>().DelayNextDecision(resident);
    }

    private void ContinueSinging(Resident singer, Scene scene)
    {
        Server.Get<Residents>().DelayNextDecision(singer);
        if (Server.Random.Next(60) == 0) Server.Get<Chat>().Say(singer, songs.GetNextPhrase(), CSSceneChat.Types.Type.Scene);
        else if (Server.Random.Next(400) == 0 || IsHiddenByPlayer(singer, scene))
            Server.Get<Stages>().ExitStage(singer, scene, new CSStageExit());
    }

    /// <summary>Returns whether a player on the stage stands so close to a singing resident that their names overlap.</summary>
    private static bool IsHiddenByPlayer(Resident singer, Scene scene) => scene.Get<Performers>().Exists(
        other => other is not Resident && other.Transform.Speed == 0 && Math.Abs(other.Position.X - singer.Position.X) < 0.8f);
}

using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>While the stage is open, some of those who live here sing on it and the others listen.</summary>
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

    /// <summary>Whom the host wants no longer to sing; their places stay free.</summary>
    private readonly HashSet<long> sentOff = [];

    private bool IsSinging(Player player) => IsAtStage && player.Scene!.Get<Performers>().Contains(player);

    internal void OnSentOff(long uid)
    {
        if (Server.Get<Residents>().Find(uid) is not null) sentOff.Add(uid);
    }

    private void Sing()
    {
        var stages = Server.Get<Stages>();
        if (!stages.IsOpen || phase is not (Phase.End or Phase.Ready)) return;
        foreach (var camper in Server.Get<WoodsResidents>().All)
        {
            if (camper == host || camper.Scene is not { Type: "stage" } scene) continue;
            var singers = scene.Get<Performers>();
            if (singers.Contains(camper)) GoOn(camper, scene);
            // Whoever was sent off stands among the others again.
            else if (camper.Position.Y > 0.5f)
                Bring(camper, scene, new Vector3(0, 0, 12), 5);
            else if (!sentOff.Contains(camper.Uid)
                && singers.OfType<Resident>().Count() + sentOff.Count < MostSingers
                && Server.Random.Next(60) == 0)
                StepUp(camper, scene);
        }
    }

    private void StepUp(Resident camper, Scene scene)
    {
        var boards = scene.Map.FindTop("Stage");
        var places = Enumerable.Range(0, MostSingers).Select(number => boards.X + number * 2.6f - 3.6f).ToList();
        // Where nobody stands yet.
        places.RemoveAll(x => scene.Get<Performers>().Exists(singer => Math.Abs(singer.Position.X - x) < 1.3f));
        if (places is not [var free, ..]) return;
        Server.Get<Stages>().Enter(camper, scene, new CSStageEnter());
        Server.Get<Residents>()
            .Teleport(camper, scene, boards with { X = free, Z = boards.Z + Server.Random.NextSingle() * 2 - 1 }, yaw: 180);
        Server.Get<Residents>().Pause(camper);
    }

    private void GoOn(Resident singer, Scene scene)
    {
        Server.Get<Residents>().Pause(singer);
        if (Server.Random.Next(60) == 0) Server.Get<Chat>().Say(singer, songs.Next(), CSSceneChat.Types.Type.Scene);
        else if (Server.Random.Next(400) == 0 || IsHidden(singer, scene)) Server.Get<Stages>().Exit(singer, scene, new CSStageExit());
    }

    /// <summary>A player has come to stand before the singer: they leave the place to them, and the audience reads both names.</summary>
    private static bool IsHidden(Resident singer, Scene scene) => scene.Get<Performers>().Exists(
        other => other is not Resident && other.Transform.Speed == 0 && Math.Abs(other.Position.X - singer.Position.X) < 0.8f);
}

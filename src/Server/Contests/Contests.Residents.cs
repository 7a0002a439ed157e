using System.Text.RegularExpressions;
using DefProto;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>How those who live in the woods take part: one hosts, the others join teams and ask players into them.</summary>
public sealed partial class Contests
{
    private const int UsualMates = 4;

    private static readonly TimeSpan FirstPause = TimeSpan.FromSeconds(8);
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan ReadingTime = TimeSpan.FromSeconds(20);
    private static readonly TimeSpan LongestShow = TimeSpan.FromSeconds(35);

    /// <summary>The team into which each player was called.</summary>
    private readonly Dictionary<long, long> invited = [];
    private Game.Types.Type last;
    private Game.Types.Type wanted;

    /// <summary>A player would rather have another kind than the one that teams form for, or another host.</summary>
    private bool isAsked;

    private bool hasGreeted;

    /// <summary>A player says what they would like; the resident who hosts listens.</summary>
    /// <returns>False when it was about something else.</returns>
    internal bool Hear(Player player, string text)
    {
        if (!IsPlace(player.Scene)) return false;
        // "能不能" and "行不行" ask, they don't decline.
        if (text.Contains("主持")) return HearOfHosting(player, !Regex.Replace(text, @"(.)不\1", "").Contains('不'));
        if (text.Contains("舞台")) return HearOfStage(text);
        if (host is not Resident) return false;
        var kind = kinds.Values.FirstOrDefault(kind => text.Contains(kind.Name[..2]));
        // Newcomers don't know yet what else there is.
        if (kind is null && Regex.IsMatch(text, "换.{0,2}(玩法|游戏)")) kind = kinds[After(last)];
        if (kind is null) return false;
        (wanted, isAsked) = (kind.Type, kind != rules);
        // Who has promised it leads it, too.
        preferred ??= 0;
        Say($"没问题，下一场就是{kind.Name}！");
        return true;
    }

    /// <summary>
    /// Brings everybody who lives here to where this phase has them: on the stage while it is open and nothing is played, else
    /// in the woods. Who stands there already stays.
    /// </summary>
    private void Gather()
    {
        var atStage = phase is Phase.End or Phase.Ready && Server.Get<Stages>().IsOpen;
        var scene = FindPlace(atStage ? "stage" : "main");
        foreach (var camper in Server.Get<Campers>().All.ToArray())
        {
            var isNew = camper.Scene != scene;
            var (place, radius) = SpotOf(camper);
            if (isNew || (!atStage && Vector3.Distance(camper.Position, place) > radius))
            {
                Server.Get<Residents>().Place(camper, scene, Woods.Around(Server.Random, place, radius * 0.7f));
                // Or they would be on their way home, through the bars of a prison, too, before the phase has them do anything.
                Server.Get<Residents>().Keep(camper);
            }
            if (isNew) Server.Get<Scenes>().Enter(scene, camper);
        }
    }

    /// <summary>Around which place somebody stands now, and how far from it at most.</summary>
    private (Vector3 Place, float Radius) SpotOf(Resident camper) => (phase, FindTeam(camper)?.Team) switch
    {
        (Phase.Gaming, { } team) => (rules!.StartOf(team), 12),
        (Phase.Result, _) => (camper.Position, 1),
        (Phase.Show, { } team) when team.Id == result!.DefeatId => (Woods.Prison, 6),
        _ => (Woods.Square, 13),
    };

    private bool HearOfHosting(Player player, bool wants)
    {
        if (wants ? host is not Resident : host != player) return false;
        isAsked = wants;
        if (!wants)
        {
            HandOn();
            return true;
        }
        preferred = player.Uid;
        Say($"好呀，{player.Account.User.NickName}，马上换你来主持！");
        return true;
    }

    private bool HearOfStage(string text)
    {
        var opens = !Server.Get<Stages>().IsOpen;
        if (host is null || text.IndexOfAny(opens ? ['开', '上', '去'] : ['关', '回', '离']) < 0) return false;
        if (phase is not (Phase.End or Phase.Ready)) Say("先把这一场比完，舞台等会儿再说～");
        else if (host is not Resident) Say($"现在由{host.Account.User.NickName}主持，点“{(opens ? '开' : '关')}舞台”就行！");
        else LeadToStage(opens);
        return true;
    }

    private void LeadToStage(bool opens)
    {
        Say(opens ? "舞台亮灯啦，大家跟我来！" : "舞台关灯啦，我们回林子里去～");
        // No countdown begins while they are on their way.
        since = Server.Clock.Now;
        Server.Clock.After(TimeSpan.FromSeconds(2), () => Server.Get<Stages>().Switch(opens));
    }

    /// <summary>The resident who hosts speaks, or another one while a player does.</summary>
    private void Say(string text)
    {
        if ((host as Resident ?? Server.Get<Campers>().All.FirstOrDefault()) is { } speaker)
            Server.Get<Chat>().Say(speaker, text, CSSceneChat.Types.Type.Scene);
    }

    /// <summary>Now and then somebody joins the team that needs them most, or calls a player who has none.</summary>
    private void Join()
    {
        if (Server.Random.Next(3) > 0) return;
        var free = Server.Get<Campers>().All.FirstOrDefault(
            camper => camper != host && camper.Scene is not null && FindTeam(camper) is null);
        var team = teams.Values.Where(team => team.Players.Count < FewestMates).MaxBy(team => team.Players.Count)
            ?? teams.Values.MinBy(team => team.Players.Count);
        // Friends who have come together find room in one team.
        var most = Math.Clamp(MostMates - Visitors.Count(player => player != host), FewestMates, UsualMates);
        if (free is not null && team is not null && team.Players.Count < most)
        {
            Join(free, free.Scene!, new CSTeamJoin { Id = team.Id });
            return;
        }
        if (Server.Clock.Now - since < Patience) return;
        var guest = Visitors.FirstOrDefault(player => player != host && FindTeam(player) is null && !invited.ContainsKey(player.Uid));
        // Those who have come together play together.
        var caller = Mates().Where(entry => entry.Team.Players.Count < MostMates)
            .OrderByDescending(entry => invited.ContainsValue(entry.Team.Id) || entry.Team.Players.Any(mate => Server.Find(mate.PlayerId) is not null))
            .ThenBy(entry => entry.Team.Players.Count)
            .Select(entry => Server.Get<Residents>().Find(entry.Mate.PlayerId)).FirstOrDefault(resident => resident?.Scene == guest?.Scene);
        if (guest is null || caller is null) return;
        var called = FindTeam(caller)!.Value.Team.Id;
        invited[guest.Uid] = called;
        Invite(caller, caller.Scene!, new CSTeamInvite { TeamId = called, TargetPlayerId = guest.Uid });
    }

    /// <summary>What a resident does who hosts.</summary>
    private void Lead()
    {
        var waited = Server.Clock.Now - since;
        var isStageOpen = Server.Get<Stages>().IsOpen;
        switch (phase)
        {
            case Phase.End when waited > FirstPause && Visitors.Any():
                Announce();
                break;
            case Phase.Ready when isAsked && (waited > Patience || PlayersSing):
                End();
                break;
            // It begins as soon as a player is in a team that can play, and the others have had time to read what it is and to join.
            case Phase.Ready when waited > (!isStageOpen && Visitors.All(player => player == host || FindTeam(player) is not null) ? Patience : ReadingTime)
                && Visitors.Any(player => FindTeam(player) is ({ Players.Count: >= FewestMates }, _)):
                if (Start() is null) Say("准备好了吗？马上开始！");
                break;
            case Phase.Show when waited > LongestShow || (votes.Count == Voters().Count && waited > Patience):
                // Another kind comes next, or another host: nobody forms teams for this one.
                Reopen();
                End();
                break;
        }
    }

    /// <summary>Newcomers hear how it is played, also when a player hosts.</summary>
    private void Explain()
    {
        var way = rules!.Way;
        Server.Clock.After(TimeSpan.FromSeconds(3), () => Say(way));
    }

    private void Announce()
    {
        Open(wanted != Game.Types.Type.Unknown ? wanted : After(last));
        wanted = Game.Types.Type.Unknown;
        Say($"{rules!.Name}开始组队啦！");
        if (!hasGreeted) Server.Clock.After(TimeSpan.FromSeconds(4), () => Say("想换玩法、上舞台或当主持，跟我说！"));
        hasGreeted = true;
    }

    private static Game.Types.Type After(Game.Types.Type kind) => kind switch
    {
        Game.Types.Type.PickApple => Game.Types.Type.Ghost,
        Game.Types.Type.Ghost => Game.Types.Type.StarLight,
        _ => Game.Types.Type.PickApple,
    };
}

using ModeType = DefProto.HouseGame.Types.ModeType;

namespace Client;

/// <summary>Finds the cue that each billiards player uses, and loads its model and its quality badge.</summary>
public sealed partial class CueManager
{
    public static void AddCueOrder(int drawingOrderOffset, SceneObject cue)
    {
        foreach (var flat in cue.GetAllBelow<FlatVisual>()) flat.Order += drawingOrderOffset;
    }

    /// <summary>Returns the colour for a cue's name, which depends on the cue's quality.</summary>
    public string GetCueNameColor(int cueId) => Tables.GetBilliards_CueByID(cueId)?.Quality switch
    {
        "B" => "3B8FE3",
        "A" => "BC37D8",
        "S" or "SS" or "SSS" => "FFBA00",
        _ => "67E531",
    };

    public Sprite? GetCueGrade(int cueId) =>
        Tables.GetBilliards_CueByID(cueId) is { } row
            && Tables.GetBilliards_CueQuality(quality => quality.Quality == row.Quality) is { Icon: { } icon }
            ? ResourceManager.Instance.LoadSprite(icon)
            : null;

    /// <summary>Returns the cue that a player uses in the current match, or 0 if there is none. Teammates share a cue.</summary>
    public int GetPlayerUsedCueId(long uid)
    {
        if (FormTeamDataManager.Instance.GetHouseGameData() is not { GameData: { BilliardsParam: { } cues } game } lobby) return 0;
        switch (game.ModeType)
        {
            case ModeType.MtIdle or ModeType.Mt1V1: return cues.CueIds.GetValueOrDefault(uid);
            case ModeType.Mt2V2 or ModeType.Mt2V2FreeMatch:
                return lobby.Players.FirstOrDefault(player => player.User?.Uid == uid) is { } seat
                    ? cues.TeamCueIds.GetValueOrDefault(seat.SlotId is 0 or 2 ? 0 : 1)
                    : 0;
            default: return 0;
        }
    }

    public SceneObject? GetPlayerUsedCueObj(long uid) => GetPlayerUsedCueId(uid) is not 0 and var id ? GetCueObj(id) : null;

    /// <summary>Loads the model of a cue, or of the default cue if the ID is unknown.</summary>
    public SceneObject? GetCueObj(int cueId) =>
        (Tables.GetBilliards_CueByID(cueId) ?? Tables.GetBilliards_CueByID(DefaultCueId))?.CueTemplate is { } path
            ? ResourceManager.Instance.LoadSceneObject(path)
            : null;
}

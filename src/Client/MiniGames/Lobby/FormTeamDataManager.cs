namespace Client;

/// <summary>The lobby of a mini-game: its seats and who sits there.</summary>
public sealed partial class FormTeamDataManager : Singleton<FormTeamDataManager>, IOnClear
{
    public override bool HandleBySelf => true;

    public long GameUid { get; set; }

    public bool SelfIsInTeam => false;

    public DefProto.SCRoomQualifyingGamePush? QualifyingGameData { get; set; }

    public DefProto.SCHouseGameUpdate? LastUpdate { get; private set; }

    public void RegisterEvent() { }

    public void TrackGameReady() { }

    public void FennikVoiceRoomStateChange(bool joined) { }

    public void SetSCHouseGameUpdate(DefProto.SCHouseGameUpdate push) => LastUpdate = push;

    public void OnClear() { }
}

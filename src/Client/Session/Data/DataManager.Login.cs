/*
 * Fills DataManager from the server's answer to a login, and loads and saves the player's
 * ClientSave through GameService. Most login values go through the same update methods as later
 * messages, so their events are sent here too.
 */
using DefProto;

namespace Client;

public sealed partial class DataManager
{
    /// <summary>The data that the server stores for this player's client. Null until it has been loaded.</summary>
    public ClientSave? LocalUserData { get; private set; }

    public void OnLoginSuccess(SCLogin loginData)
    {
        var user = loginData.User;
        uid = user.Uid;
        familyChannelId = user.FamilyChannelId;
        Sex = user.Sex;
        foreach (var role in user.Roles) UpdateRoleData(RoleData.From(role));
        UpdateMoneyList(user.Moneys);
        UpdateAvatarData(user.DecorateAvatars);
        UpdatePropCount(user.Props);
        CueManager.Instance.UpdateAllCues(loginData);
        CueManager.Instance.UpdateOwnCues(user.Props);
        UpdateBlackList(loginData.Blacklist);
        ownsPark = loginData.OwnsPark;
        loginFamilyData = loginData.FamilyData;
        loginSceneInfo = loginData.SceneInfo;
        // Sets the field directly, because SetStageOpen would also send an event and could switch
        // the scene during the login.
        if (loginData.FamilyData?.ActivityData?.StageState == Stage.Types.State.Open) stageOpen = true;
        (CPId, CPName, CpAvatar, CPSex, CpAccount) =
            (loginData.CpUid, loginData.CpName, loginData.CpAvatar, loginData.CpSex, loginData.CpAccount);
        GroupFeature = loginData.Feature;
        ServiceRecommendVersion = loginData.RecommendVersion;
    }

    /// <summary>
    /// If nothing was saved, LocalUserData becomes a new ClientSave, but the callback still
    /// receives null and can tell the difference.
    /// </summary>
    public void LoadLocalUserData(Action<ClientSave?>? action_succ) => GameService.Instance.LoadUserData(save =>
    {
        LocalUserData = save ?? new ClientSave();
        action_succ?.Invoke(save);
    });

    /// <summary>
    /// Does nothing before LoadLocalUserData has finished, because there is no data to send yet.
    /// </summary>
    public void SaveLocalUserData()
    {
        if (LocalUserData is { } save) GameService.Instance.SaveUserData(save);
    }
}

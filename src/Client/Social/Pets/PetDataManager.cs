using DefProto;
using CommandType = DefProto.PetHouse.Types.CommandType;
using SubModelType = DefProto.PetHouse.Types.SubModelType;

namespace Client;

/// <summary>The state of the couple's dog and its home, as last received from the server.</summary>
public sealed partial class PetDataManager : Singleton<PetDataManager>, IOnClear, IStartsWithWorld
{
    private const float DefaultMoodMax = 30;
    private const float DefaultAnimationPause = 30;
    private const double FullFeel = 100;

    /// <summary>The dogs from which the couple can choose one to adopt.</summary>
    public List<PetAspect> CandidateDogModelDatas { get; } = [];

    /// <summary>The dog that one partner has proposed to adopt. Both partners must agree.</summary>
    public PetAspect? WaitConfirmAdoptDog { get; private set; }

    public Pet? PetDogData { get; private set; }

    public SCPetHouseInfoPush? PetHouseInfo { get; private set; }

    public SCPetHouseBathePush? PetHouseBathe { get; private set; }

    public CommandType CurrentCommandType { get; private set; }

    public string? ChannelId { get; private set; }

    public PetHouse.Types.StateConfig? StateConfig { get; private set; }

    public long LastUpdateTime { get; private set; }

    public SubModelType m_SubModelType { get; private set; }

    public SubModelType LastSubModeType { get; private set; }

    public long SubModelTriggerUid { get; private set; }

    /// <summary>When the dog in the park last greeted someone by itself, in seconds of game time.</summary>
    public double LastPlayAnimationTime { get; set; }

    /// <summary>Whether to store the latest update about an adoption until a window can show it.</summary>
    public bool NeedCacheAdoptPushInfo { get; set; } = true;

    public SCPetHouseAdoptPush? CacheAdoptPushInfo { get; private set; }

    public bool HasPet => PetDogData is not null;

    /// <summary>Whether the player's partner is walking the dog in the park.</summary>
    public bool IsPartnerWalkingDog =>
        HasPet && PetHouseInfo is { SubModel: SubModelType.SmtWalkies } info && info.SubModelUid != DataManager.Instance.uid;

    public string DogName => PetDogData?.Name ?? "狗狗";

    private static TablePetConfig? Config => TableManager.Instance.GetPetConfigByID(1);

    private static bool IsLocalPlayer(long uid) => uid == DataManager.Instance.uid;

    public void Init() { }

    public void OnClear() { }

    /// <summary>Clears temporary data when the player leaves the dog's home.</summary>
    public void OnPetSceneClear()
    {
        CandidateDogModelDatas.Clear();
        ClearCacheAdoptPushInfo();
        NeedCacheAdoptPushInfo = true;
        // Forget the progress of the bath, because the server sends it again when the player comes back.
        PetHouseBathe = null;
    }

    public void ClearCacheAdoptPushInfo() => CacheAdoptPushInfo = null;

    /// <summary>Asks the server to replace one of the dogs that can be adopted.</summary>
    /// <param name="selectIndex">The index of the dog to replace.</param>
    public void QueryCandidateDog(int selectIndex) =>
        GameService.Instance.PetHomeAdopt(PetHouse.Types.AdoptType.AtPreview, selectIndex, "", false);

    /// <summary>Proposes a dog to the player's partner, who must be in the same scene.</summary>
    public void SelectCandidateDog(int selectPetIndex)
    {
        var data = DataManager.Instance;
        if (data.HasCP && GameManager.Instance.GetPlayer(data.CPId) is not null)
            GameService.Instance.PetHomeAdopt(PetHouse.Types.AdoptType.AtOpenConfirm, selectPetIndex, "", false);
        else Util.ShowFlyText("需要与cp共同进行选择");
    }

    public void ConfirmCurrentDog(bool isAccepted, Action success) =>
        GameService.Instance.PetHomeAdopt(PetHouse.Types.AdoptType.AtConfirm, 0, "", isAccepted, _ => success());

    public void ConfirmCurrentDogName(string name, Action success, Action<string, string> error) =>
        GameService.Instance.PetHomeAdopt(PetHouse.Types.AdoptType.AtName, 0, name, false, _ => success(), error);

    public bool IsSelfSubModel() => PetHouseInfo is { } info && IsLocalPlayer(info.SubModelUid);

    /// <summary>Returns how much one player can improve the dog's mood in a day by walking it.</summary>
    public float GetMoodMax() => Config?.PlayerWalkiesAddFeelDailyMax ?? DefaultMoodMax;

    public float GetAnimationCDTime() => Config?.WalkiesActionInterval ?? DefaultAnimationPause;

    public bool CanPlayRandomAnimation() => World.Current.Time.Now - LastPlayAnimationTime > GetAnimationCDTime();
}

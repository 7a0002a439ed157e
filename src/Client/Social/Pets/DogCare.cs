using DefProto;

namespace Client;

/// <summary>Helper functions for the screens in the home of a couple's dog.</summary>
internal static class DogCare
{
    public static UIMsgSecondaryConfirm? AskQuestion(string question, string yesText, Action onYes, string noText) =>
        UIManager.Instance.ShowSecondaryConfirm(
            "", question, [new() { BtnTxtInfo = yesText, OnBtnClickAction = onYes }, new() { BtnTxtInfo = noText }],
            UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);

    /// <summary>Explains why the player can't do something without a partner, and how to find one.</summary>
    public static void ExplainPartnerNeeded(string reason)
    {
        Util.ShowFlyText(reason);
        Util.ShowFlyText("和聊得来的人一起去许愿树，就能结成CP", 3);
    }

    public static void AskToReturnToPark() =>
        AskQuestion("是否要离开宠物之家返回游乐园？", "确定", () => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null), "取消");

    public static void AskToWalkDog()
    {
        if (!PetDataManager.Instance.HasPet) return;
        AskQuestion($"是否要带{PetDataManager.Instance.DogName}出去散步？", "是", () =>
        {
            var isPartnerHere = GameManager.Instance.GetPlayer(DataManager.Instance.CPId) is not null;
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_WALK_PET, ("cp_online", isPartnerHere ? "1" : "0"));
            GameService.Instance.CSPetHouseWalkies();
        }, "否");
    }

    public static void ReportActivityForStatistics(string activity) =>
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_ACT_PET, ("act_type", activity));

    public static void EndPlayingOrTraining() =>
        GameService.Instance.PetHomeChangeMode(PetHouse.Types.PetModel.PmNormal, PetHouse.Types.CommandType.CtIdle);

    /// <summary>Finds the part of the dog or of its home that is under the pointer. Returns false if there is none.</summary>
    public static bool Touch(Vector2 pointer, out Hit hit, out Vector3 direction)
    {
        const float reach = 100;
        (hit, direction) = (default, default);
        if (PetHomeCameraController.Instance?.mainCamera is not { } camera) return false;
        (var origin, direction) = camera.GetRayThrough(pointer);
        return World.Current.Physics.Raycast(origin, direction, out hit, reach, PetDog.PetLayer);
    }

    /// <summary>Shows a tool, such as a hand or a bottle of shampoo, under the pointer.</summary>
    public static void MoveToolTo(SceneObject tool, Vector2 pointer)
    {
        tool.SmartSetActive(true);
        UIUtils.MoveToUiPosition(tool, tool.World.Ui.ToWorld(pointer));
    }

    /// <summary>Shows a dog's level of friendship in a row of hearts. Each level adds half a heart.</summary>
    public static void ShowHearts(Image[] hearts, int friendshipLevel)
    {
        for (var i = 0; i < hearts.Length; i++)
            hearts[i].Fill = i < friendshipLevel / 2 ? 1 : i == friendshipLevel / 2 && friendshipLevel > 0 && friendshipLevel % 2 == 1
                ? 0.5f : 0;
    }
}
